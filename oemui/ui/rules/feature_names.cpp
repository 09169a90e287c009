#include "rules/feature_names.h"

#include <iterator>

#include "frame/czv_ui_context.h"
#include "rules/feature_tests.h"

namespace {
struct Names {
    const WCHAR* postScript;
    const WCHAR* others;
};
constexpr Names kNames[] = {
    {u"JCLZVDryTime", u"ZVDryTime"},     {u"JCLZVPrintInGrayScale", u"ZVPrintInGrayScale"},
    {u"JCLZVInkVolume", u"ZVInkVolume"}, {u"JCLZVPrintOnBothSidesManually", u"ZVPrintOnBothSidesManually"},
    {u"InstalledMemory", u"Memory"},     {u"PageSize", u"PaperSize"},
    {u"InputSlot", u"InputBin"},         {u"JCLQuickdot", u"Quickdot"},
    {u"StapleLocation", u"Stapling"},    {u"JCLThriftmode", u"Thriftmode"},
    {u"JCLZVTurboMode", u"ZVTurboMode"},
};
static_assert(std::size(kNames) == static_cast<std::size_t>(DriverFeature::TurboMode) + 1);

constexpr const WCHAR* kLanguages[] = {u"INVALID_PDL", u"PDL_PCL5", u"PDL_PCL6",
                                       u"PDL_PS",      u"PDL_PCL3", u"PDL_ZVGL2"};
}  // namespace

const WCHAR* keywordOf(DriverFeature feature, int pdl) {
    const Names& names = kNames[static_cast<std::size_t>(feature)];
    return pdl == kPostScript ? names.postScript : names.others;
}

const WCHAR* keywordOf(DriverFeature feature, const CZVUiContext& context) {
    return keywordOf(feature, pdlOf(context));
}

int pdlOf(const CZVUiContext& context) {
    if (context.workingSettings.pdl) return context.workingSettings.pdl;
    if (context.storedSettings() && context.storedSettings()->pdl) return context.storedSettings()->pdl;
    if (context.pdlType) return context.pdlType;
    return readPdl(context.options());
}

int readPdl(const OptionItems& options) {
    return placeOfOption(options, u"ZVPDLType", kLanguages).value_or(0);
}
