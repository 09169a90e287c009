// Words of a description's constraints as numbers. The case of letters counts.
#pragma once

#include "rules/description/xml_node.h"

/// The elements of a description's constraints.
enum class ConstraintTag {
    Constraints = 1,
    FeatureConstraints,
    FeatureName,
    Record,
    OptionGroup,
    Options,
    Option,
    UiAction,
    ConstrainedFeatures,
    ConstrainedFeature,
    UnconstrainedFeature,  // has no meaning of its own: the next is used
    ReleasedFeature,
    SetOption,
    MessageText,
    ForcedOption,
    Action,
    BubbleText,
    UnconstrainedFeatures,
    ConstrainedFeaturesIf,
    ConstrainedFeatureIf,
    UnconstrainedFeaturesIf,
    UnconstrainedFeatureIf,
    Condition,
};

/// -1 for a text with anything but digits; TRUE when there is a text.
BOOL BXmlGetNumber(const XmlNode& node, int* number);

// Each stores the code of the word. FALSE for an unknown word; the last two store 0 then.
BOOL BGetConstraintTagCode(const XmlNode& node, int* code);
BOOL BGetActionCode(const WCHAR* text, int* code);
BOOL BGetUiActionCode(const WCHAR* text, int* code);
