#include "settings/devmode_handling.h"

#include <algorithm>

#include "cells.h"
#include "form_size.h"
#include "output_paper.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "settings/app_info.h"
#include "settings/private_sections.h"
#include "settings/settings_codes.h"
#include "settings/user_locale.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr LONG kTenthsPerInch = 254;
constexpr DWORD kStoreAppName = 0x40000000;     // application flag: the spooler needs the caller's name later
constexpr DWORD kLimitResolution = 0x00010000;  // application flag
constexpr int kMediaSources = 1000;             // a source above it stands for the media type above it

PrivateDevmode* outputBlockOf(const OEMDMPARAM* parameters) {
    if (parameters && parameters->pOEMDMOut) return static_cast<PrivateDevmode*>(parameters->pOEMDMOut);
    SetLastError(ERROR_INVALID_DATA);
    return nullptr;
}

DEVMODEW* chosenPublicPart(const OEMDMPARAM& parameters) {
    return parameters.pPublicDMIn ? parameters.pPublicDMIn : parameters.pPublicDMOut;
}

// Soft fonts print better than bitmaps of them, where the printer's language takes them.
void preferSoftFonts(const OEMDMPARAM& parameters, const PrivateDevmode* from) {
    if (!isCurrentBlock(from) || from->trueTypeHandling != 2) return;
    const bool takesFonts = from->pdl == kPcl5 || from->pdl == kPcl6 || from->pdl == kPlotterLanguage;
    if (takesFonts && fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmTTOption) == DMTT_BITMAP)
        setField(parameters.pPublicDMOut, &DEVMODEW::dmTTOption, DMTT_DOWNLOAD);
}

void takeOver(const OEMDMPARAM& parameters, PrivateDevmode& block, const PrivateDevmode* from) {
    preferSoftFonts(parameters, from);
    block.header = kSettingsHeader;
    DEVMODEW* const publicPart = chosenPublicPart(parameters);
    for (int section = 0; section < static_cast<int>(SettingsSection::Count); ++section) {
        // What an unknown block says of the driver means nothing to this one.
        if (section == static_cast<int>(SettingsSection::General) && !isCurrentBlock(from)) continue;
        copySection(static_cast<SettingsSection>(section), block, publicPart, from);
    }
    if (isCurrentBlock(from) && block.pdl == kPostScript && publicPart)
        setField(parameters.pPublicDMOut, &DEVMODEW::dmScale, publicPart->dmScale);
}

/// The printer for which the DEVMODE was made, when that is another one.
std::optional<std::u16string> otherPrinter(const OEMDMPARAM& parameters) {
    const DEVMODEW publicPart = publicPartOf(parameters.pPublicDMIn);
    const std::u16string name(textIn(publicPart.dmDeviceName));
    const auto own = printerInfo<PRINTER_INFO_4W>(parameters.hPrinter);
    if (name.empty() || !own || textAt(own->pPrinterName).substr(0, CCHDEVICENAME - 1) == name) return {};
    return name;
}

/// One that nobody knows any more may have had our driver.
bool hasOtherDriver(const std::optional<std::u16string>& name, HANDLE printer) {
    if (!name) return false;
    const Printer maker(name->c_str(), PRINTER_ACCESS_USE);
    const auto its = maker ? driverInfo<DRIVER_INFO_2W>(maker.get()) : nullptr;
    const auto ours = its ? driverInfo<DRIVER_INFO_2W>(printer) : nullptr;
    return ours && textAt(its->pName) != textAt(ours->pName);
}

/// The settings of another printer say what somebody chose, not what this one is. Those of this one may know
/// it better than what was stored before, which may be older.
void staySamePrinter(const OEMDMPARAM& parameters, PrivateDevmode& block, const PrivateDevmode& before) {
    const auto other = otherPrinter(parameters);
    const bool isOfOtherModel = hasOtherDriver(other, parameters.hPrinter);
    // Defaults alone don't say yet what the printer is, nor do those that somebody took from another model.
    const bool isKnown = before.pdl != 0;
    if (!isKnown && !isOfOtherModel) return;
    const PrivateDevmode* const from = inputBlockOf(&parameters);
    if (!other && isCurrentBlock(from) && from->pdl == before.pdl) return;
    copyPrinterFacts(block, before);
    // Whether it keeps jobs just now is asked when one is printed: that may have changed since, too.
    if (other && isKnown && !block.jobStorageOn) block.retentionMode = block.pinRequired = 0;
    // Another printer that speaks another language has another driver, wherever it is.
    const bool isOtherLanguage = other && isCurrentBlock(from) && from->pdl != 0 && from->pdl != before.pdl;
    if (!isOtherLanguage && !isOfOtherModel) return;
    copyPaperNumbers(block, before);
    if (block.fitToPaper && block.fitPaperSize > DMPAPER_USER)
        bringToPaper(block, {}, fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmPaperSize));
    const DEVMODEW* const publicPart = chosenPublicPart(parameters);
    if (fieldOf(publicPart, &DEVMODEW::dmDefaultSource) >= DMBIN_USER)
        setBoth(parameters, &DEVMODEW::dmDefaultSource, block.otherPages.source);
    if (fieldOf(publicPart, &DEVMODEW::dmMediaType) >= DMMEDIA_USER)
        setBoth(parameters, &DEVMODEW::dmMediaType, block.otherPages.media);
}

// The side on which the sheet turns follows the layout of its pages.
void fitTwoSidedToLayout(const OEMDMPARAM& parameters, const PrivateDevmode& block) {
    const DEVMODEW* const publicPart = chosenPublicPart(parameters);
    if (block.spoolingMode != 1 || !isTwoSided(publicPart)) return;
    const SHORT orientation = fieldOf(publicPart, &DEVMODEW::dmOrientation, DMORIENT_PORTRAIT);
    const bool turned = pagesUsuallyLie(pagesOfCode(block.pagesPerSheetCode));
    const bool longEdge = (block.flipPagesUp == 0 && orientation == DMORIENT_PORTRAIT) ||
                          (block.flipPagesUp == 1 && orientation == DMORIENT_LANDSCAPE);
    setBoth(parameters, &DEVMODEW::dmDuplex,
            !block.booklet && !turned && longEdge ? DMDUP_VERTICAL : DMDUP_HORIZONTAL);
}

/// Of what comes out: a program may say nothing of the paper.
SIZE paperOf(const OEMDMPARAM& parameters) {
    const DEVMODEW* const publicPart = parameters.pPublicDMOut;
    const auto form = formSize(parameters.hPrinter, publicPart, fieldOf(publicPart, &DEVMODEW::dmPaperSize));
    return form.value_or(
        SIZE{fieldOf(publicPart, &DEVMODEW::dmPaperWidth), fieldOf(publicPart, &DEVMODEW::dmPaperLength)});
}

/// Paper that is too large for the printer is brought to another. A program may have chosen a smaller one
/// since.
void dropFitOfLargePaper(const OEMDMPARAM& parameters, PrivateDevmode& block) {
    const SIZE paper = paperOf(parameters);
    if (block.largestWidth <= 0 || paper.cx > block.largestWidth || paper.cy > block.largestLength) return;
    dropFit(block);
}

/// Sizes that people named may have moved since.
void followOutputPaper(const OEMDMPARAM& parameters, PrivateDevmode& block) {
    if (!block.namedFitPaper.name) return;
    std::vector<std::u16string> names;
    for (SpoolerForm& form : spoolerForms(parameters.hPrinter))
        names.push_back(form.isUsers ? std::move(form.name) : std::u16string());
    // Without any nobody can tell just now.
    if (!names.empty())
        followOutputPaper(block, names, fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmPaperSize));
}

void setQuality(const OEMDMPARAM& parameters, int dotsPerInch) {
    setBoth(parameters, &DEVMODEW::dmPrintQuality, dotsPerInch);
    setBoth(parameters, &DEVMODEW::dmYResolution, dotsPerInch);
}

// The oldest system can't hold a page of more dots than this.
void halveQualityOnOldSystem(const OEMDMPARAM& parameters, const PrivateDevmode& block) {
    constexpr LONG kMostDots = 26400;
    OSVERSIONINFOW version{sizeof(OSVERSIONINFOW)};
    if (!block.halveLargePages || block.pdl != kPcl3 || !GetVersionExW(&version)) return;
    if (version.dwMajorVersion != 5 || version.dwMinorVersion != 0) return;
    int quality = fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmPrintQuality);
    if (quality <= 600) return;
    const SIZE paper = paperOf(parameters);
    if (std::max(paper.cx, paper.cy) * quality / kTenthsPerInch > kMostDots) quality /= 2;
    setQuality(parameters, quality);
}

// Some applications, and some pages, have more dots than coordinates can count.
void limitQuality(const OEMDMPARAM& parameters) {
    constexpr LONG kMostDots = 32767;
    const PrivateDevmode* const from = inputBlockOf(&parameters);
    if (!isCurrentBlock(from)) return;
    const bool limited = from->resolutionLimit == 1 ||
                         (from->resolutionLimit == 0 && (from->applicationFlags & kLimitResolution));
    int quality = fieldOf(parameters.pPublicDMOut, &DEVMODEW::dmPrintQuality);
    if (!limited || quality <= 0) return;  // below 0 it is a word like "draft"
    const SIZE paper = paperOf(parameters);
    if (paper.cx <= 0 || paper.cy <= 0) return;
    const std::int64_t longSide = std::max(paper.cx, paper.cy);
    while (quality > 150 && longSide * quality > std::int64_t{kMostDots} * kTenthsPerInch) quality /= 2;
    setQuality(parameters, quality);
}

/// The core chooses a resolution for a word like "high" at once. What else belongs to it follows when a sheet
/// opens.
void noteAskedQuality(const OEMDMPARAM& parameters, PrivateDevmode& block) {
    const int quality = fieldOf(chosenPublicPart(parameters), &DEVMODEW::dmPrintQuality);
    if (quality < 0) block.askedQuality = static_cast<std::int16_t>(quality);
}

void nameUser(const OEMDMPARAM& parameters, PrivateDevmode& block) {
    if (block.customUserName) return;
    const std::u16string name = currentUserName().substr(0, 16);
    if (name.empty()) return;
    copyText(block.userName, name);
    if (isCurrentBlock(inputBlockOf(&parameters)))
        copyText(static_cast<PrivateDevmode*>(parameters.pOEMDMIn)->userName, name);
}

void setCallingModule(PrivateDevmode& block, std::string_view name) {
    std::memset(block.callingModule, 0, sizeof block.callingModule);
    name.copy(block.callingModule, sizeof block.callingModule - 1);
}

// The spooler converts the DEVMODE once more when it prints; the name of the program that started the job
// reaches it through the printer's data.
void noteCaller(const OEMDMPARAM& parameters, PrivateDevmode& block, AppInfo& caller) {
    constexpr WCHAR kAppName[] = u"AppName";
    block.applicationFlags = caller.appFlags();
    if (!isCalledBy(kSpooler)) {
        setCallingModule(block, caller.moduleFileName());
        if (const auto information = printerInfo<PRINTER_INFO_4W>(parameters.hPrinter)) {
            const Printer printer(information->pPrinterName, PRINTER_ALL_ACCESS, parameters.pPublicDMIn);
            if (printer) DeletePrinterDataW(printer.get(), const_cast<WCHAR*>(kAppName));
            if (printer && (block.applicationFlags & kStoreAppName))
                writePrinterValue(printer.get(), nullptr, kAppName, REG_BINARY,
                                  caller.moduleFileName().c_str(),
                                  static_cast<DWORD>(caller.moduleFileName().size() + 1));
        }
        copyText(block.applicationPath, caller.modulePath());
        copyText(block.applicationVersion, caller.versionString());
        copyText(block.userGroups[0], caller.groupNames(0));
        copyText(block.userGroups[1], caller.groupNames(1));
        return;
    }
    const PrivateDevmode* const from = inputBlockOf(&parameters);
    if (!isCurrentBlock(from) || from->callingModule[0]) return;
    const auto stored = readPrinterValue(parameters.hPrinter, nullptr, kAppName);
    if (!stored) return;
    const std::string name(stored->bytes.begin(),
                           std::find(stored->bytes.begin(), stored->bytes.end(), BYTE{0}));
    if (AppInfo::appFlagsOf(name) & kStoreAppName) setCallingModule(block, name);
}

// Where one list shows sources and media together, a source may stand for a media type. False when the
// printer doesn't say whether it is one of those.
bool combineSourceAndMedia(const OEMDMPARAM& parameters, PrivateDevmode& block) {
    const auto combined = readPrinterNumber(parameters.hPrinter, nullptr, u"CombinedMediaStatus");
    if (!combined) return false;
    if (*combined == 0) return true;
    const DEVMODEW* const publicPart = chosenPublicPart(parameters);
    const int source = fieldOf(publicPart, &DEVMODEW::dmDefaultSource);
    const int media = static_cast<int>(fieldOf(publicPart, &DEVMODEW::dmMediaType));
    if (source > kMediaSources) {
        setBoth(parameters, &DEVMODEW::dmMediaType, source - kMediaSources);
    } else if (block.coverBase.media != media && source < kMediaSources && block.otherPages.media == media) {
        if (source != block.otherPages.source)
            block.rememberedSource = source;
        else if (readPrinterNumber(parameters.hPrinter, nullptr, u"ZVMediaCount") && !isCalledBy(kSpooler))
            setBoth(parameters, &DEVMODEW::dmDefaultSource, media + kMediaSources);
    }
    return true;
}

bool areUsable(DWORD type, const OEMDMPARAM* parameters) {
    if (!parameters) {
        SetLastError(ERROR_INVALID_DATA);
        return false;
    }
    if (parameters->cbSize < sizeof(OEMDMPARAM) || !parameters->hPrinter || !parameters->hModule)
        return false;
    if (parameters->cbBufSize != 0 && !outputBlockOf(parameters)) return false;
    if (type == OEMDM_MERGE && !parameters->pOEMDMIn) return false;
    return type == OEMDM_SIZE || parameters->cbBufSize >= sizeof(PrivateDevmode);
}
}  // namespace

const PrivateDevmode* inputBlockOf(const OEMDMPARAM* parameters) {
    static constexpr PrivateDevmode kUnknown{};
    const auto* const block = static_cast<const BYTE*>(parameters->pOEMDMIn);
    if (!block) return nullptr;
    const auto part = driverPartOf(parameters->pPublicDMIn);
    const bool inside = !part.empty() && block >= part.data() && block < part.data() + part.size();
    if (inside && part.size() - static_cast<std::size_t>(block - part.data()) < sizeof(PrivateDevmode))
        return &kUnknown;
    const auto* const settings = reinterpret_cast<const PrivateDevmode*>(block);
    return isCurrentBlock(settings) ? settings : &kUnknown;
}

bool makeDefaultBlock(const OEMDMPARAM* parameters) {
    PrivateDevmode* const block = outputBlockOf(parameters);
    if (!block) return false;
    setAllDefaults(*block, chosenPublicPart(*parameters));
    return true;
}

bool convertBlock(const OEMDMPARAM* parameters) {
    PrivateDevmode* const block = outputBlockOf(parameters);
    if (!block) return false;
    const PrivateDevmode* const from = inputBlockOf(parameters);
    if (!isCurrentBlock(from)) setAllDefaults(*block, chosenPublicPart(*parameters));
    takeOver(*parameters, *block, from);
    fitTwoSidedToLayout(*parameters, *block);
    return true;
}

bool mergeBlock(const OEMDMPARAM* parameters) {
    PrivateDevmode* const block = outputBlockOf(parameters);
    if (!block) return false;
    const PrivateDevmode* const from = inputBlockOf(parameters);
    if (!from) return false;
    const PrivateDevmode before = *block;
    takeOver(*parameters, *block, from);
    staySamePrinter(*parameters, *block, before);
    return true;
}

bool handleDevmode(DWORD type, OEMDMPARAM* parameters, AppInfo& caller) {
    if (!areUsable(type, parameters)) return false;
    bool done = false;
    switch (type) {
        case OEMDM_SIZE:
            parameters->cbBufSize = sizeof(PrivateDevmode);
            return true;
        case OEMDM_DEFAULT:
            done = makeDefaultBlock(parameters);
            break;
        case OEMDM_CONVERT:
            done = convertBlock(parameters);
            break;
        case OEMDM_MERGE:
            done = mergeBlock(parameters);
            break;
        default:
            return false;
    }
    if (type != OEMDM_DEFAULT) {
        auto& block = *static_cast<PrivateDevmode*>(parameters->pOEMDMOut);
        followOutputPaper(*parameters, block);
        dropFitOfLargePaper(*parameters, block);
        noteAskedQuality(*parameters, block);
        halveQualityOnOldSystem(*parameters, block);
        nameUser(*parameters, block);
        noteCaller(*parameters, block, caller);
        if (!combineSourceAndMedia(*parameters, block)) return false;
    }
    limitQuality(*parameters);
    return done;
}

bool answerInfo(DWORD mode, void* buffer, DWORD bytes, DWORD* needed) {
    constexpr DWORD kInterfaceVersion = 0x00010000;
    if (!buffer || !needed) {
        SetLastError(ERROR_INVALID_DATA);
        return false;
    }
    DWORD answer;
    switch (mode) {
        case OEMGI_GETSIGNATURE:
            answer = kSettingsSignature;
            break;
        case OEMGI_GETINTERFACEVERSION:
            answer = kInterfaceVersion;
            break;
        case OEMGI_GETVERSION:
            answer = kSettingsVersion;
            break;
        default:
            return false;
    }
    *needed = sizeof answer;
    if (bytes != sizeof answer) return false;
    std::memcpy(buffer, &answer, sizeof answer);
    return true;
}
