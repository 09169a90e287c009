// Words of the XML files as numbers, and the strict readers that the constraints and the device's alerts
// share. The case of letters counts in all of them.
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

/// The text of the node's first child, cut to the buffer. TRUE only when the whole text fitted.
BOOL BXmlGetText(const XmlNode& node, WCHAR* buffer, int capacity);
/// -1 for a text with anything but digits; TRUE when there is a text.
BOOL BXmlGetNumber(const XmlNode& node, int* number);
BOOL BXmlGetNodeName(const XmlNode& node, WCHAR* buffer, int capacity);
BOOL BXmlGetAttribute(const XmlNode& node, const WCHAR* name, WCHAR* buffer, int capacity);

// Each stores the code of the word. FALSE for an unknown word, with the code's preset where it has one.
BOOL BGetConstraintTagCode(const XmlNode& node, int* code);
BOOL BGetAlertTagCode(const XmlNode& node, int* code);
BOOL BGetAlertAttributeCode(const WCHAR* attribute, int* code);
BOOL BGetActionCode(const WCHAR* text, int* code);        // 0
BOOL BGetUiActionCode(const WCHAR* text, int* code);      // 0
BOOL BGetSeverityCode(const WCHAR* text, int* code);      // 5
BOOL BGetCmdLineParamCode(const WCHAR* text, int* code);  // 6
