// The parts of the common service object that read and copy settings blocks.
#include <algorithm>

#include "frame/czv_common.h"
#include "frame/private_sections.h"

BOOL CZVCommon::BGetDevmodeExtraVersion(const PrivateDevmode* block, DWORD* version) {
    if (!block || !version) return FALSE;
    *version = block->header.dwVersion;
    return TRUE;
}

BOOL CZVCommon::BIsJobStorageSelectionValid(const PrivateDevmode* block) {
    if (!block || !block->jobStorageOn) return FALSE;
    const bool fits = (block->storageChoice == 0 || block->storageChoice == block->storageTarget) &&
                      block->storageLevel >= block->storageMinimum;
    if (!fits) return FALSE;
    enum { kAllModes, kSomeModes, kNoModes };
    if (block->offeredModes != kSomeModes)
        return block->offeredModes == kNoModes || (block->offeredModes == kAllModes && block->hasDisk);
    // The last mode of a set doesn't count.
    const auto& modes = block->hasDisk ? block->modesWithDisk : block->modesWithoutDisk;
    const auto offered = std::count_if(modes, modes + 4, [](std::int32_t mode) { return mode != 0; });
    return offered >= 2 || modes[0] == 0;
}

int CZVCommon::IGetNupCode(const PrivateDevmode* block) {
    return block->booklet ? 6 : IPagesPerSheetToIndex(block->pagesPerSheetCode);
}

static void copy(SettingsSection section, PrivateDevmode* block, DEVMODEW* devmode,
                 const PrivateDevmode* from) {
    if (block) copySection(section, *block, devmode, from);
}
void CZVCommon::VCopyOrientationSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Layout, block, devmode, from);
}
void CZVCommon::VCopyLayoutSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Colour, block, devmode, from);
}
void CZVCommon::VCopyEffectsSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Watermark, block, devmode, from);
}
void CZVCommon::VCopyFinishingSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::PagesOnSheet, block, devmode, from);
}
void CZVCommon::VCopyQualitySettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::PaperAndMedia, block, devmode, from);
}
void CZVCommon::VCopyJobStorageSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::JobStorage, block, devmode, from);
}
void CZVCommon::VCopyServiceSettings(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Shortcuts, block, devmode, from);
}
void CZVCommon::VCopyAccountingTexts(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Accounting, block, devmode, from);
}
void CZVCommon::VCopySmallSection(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::ResolutionLimit, block, devmode, from);
}
void CZVCommon::VCopyTaggedText(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::PageExceptions, block, devmode, from);
}
void CZVCommon::VCopySectionA(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::PostScript, block, devmode, from);
}
void CZVCommon::VCopySectionB(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Tail, block, devmode, from);
}
void CZVCommon::VCopyDevmodeSection(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::Rows, block, devmode, from);
}
void CZVCommon::VResetDevmodeSection(To block) {
    if (block) setSectionDefaults(SettingsSection::Rows, *block, nullptr);
}
void CZVCommon::VCopySessionTag(To block, DEVMODEW* devmode, From from) {
    copy(SettingsSection::SessionTag, block, devmode, from);
}
