// Settings that improve photographs, each with pictures of what it does.
#pragma once

#include "rules/ui_context.h"

/// The picture for what is chosen now: a number in the library of pictures, 0 when nobody tells one. The
/// driver numbers them in the feature's attribute, or in its name, as "518_519": one for each option of a
/// switch; of a setting with levels one for each level, while "automatic" shows the third.
int pictureOfSetting(const CZVUiContext& sheet, Feature feature);

/// Neither drafts nor what is transferred to a disc.
bool canCorrectPhotos(const CZVUiContext& sheet);
/// Nor pictures whose colours are matched elsewhere.
bool canChooseCorrection(const CZVUiContext& sheet);
/// After the choice of a quality or of a disc, which may leave photos as they are.
void settlePhotoCorrection(CZVUiContext& sheet);
/// Types of documents correct photos in all qualities that can.
void correctByQuality(CZVUiContext& sheet);
/// Behind each choice of a person. Who left photos as they are, where they could be corrected, wished that.
/// Behind a draft the next sheet can't tell it from the options.
void noteUncorrectedPhotos(CZVUiContext& sheet, bool wereUncorrected, const OPTITEM* chosen);
/// Before somebody chooses: what settings left out of a draft, a transfer or pictures that stay as they are
/// comes behind these, also when they were chosen in an earlier sheet.
void expectPhotoCorrection(CZVUiContext& sheet);

/// Whether the printer prints business documents rather than photographs: some names differ.
bool isForBusinessPictures(const CZVUiContext& sheet);
