/*
 * Replaces the custom paper types in a printer's configuration file with those of a list. The
 * elements are built first, so a medium that can't be expressed ends the export before the file is
 * opened. Then the library from the driver's folder loads the file, the earlier custom options are
 * removed, the new ones are added and the result is saved. The editing steps depend on the
 * document loaded in the library.
 */
#include "exchange/custom_media_export.h"

#include "exchange/configuration_files.h"
#include "exchange/kfg_library.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr WCHAR kMediaTypes[] = u"factory/printing/MediaType";

/// As part of an XML element.
std::u16string escaped(std::u16string_view text) {
    std::u16string result;
    for (const WCHAR c : text) {
        const WCHAR* const name = c == u'&'   ? u"&amp;"
                                  : c == u'<' ? u"&lt;"
                                  : c == u'>' ? u"&gt;"
                                  : c == u'"' ? u"&quot;"
                                              : nullptr;
        // Other characters below the space, such as tabs and line breaks, are dropped.
        if (name)
            result += name;
        else if (c >= u' ')
            result += c;
    }
    return result;
}

/// What the printer can't do with it. The library adds the outermost brackets.
std::optional<std::u16string> elementOf(const CustomMediaList& list, std::size_t entry) {
    constexpr std::size_t kLongest = 2047;
    const CustomMedium& medium = list.media()[entry];
    const std::u16string base = list.baseOf(entry);
    // Without a base the constraints can't be chosen, and the whole export fails.
    if (base.empty()) return {};
    // Stiff and coated sheets go neither to the edges nor into the first tray.
    const bool isStiff =
        base.ends_with(u"02") || base.ends_with(u"06") || base.ends_with(u"07") || base.ends_with(u"08");
    std::u16string element = u"option customMedia_displayString=\"" + escaped(medium.name) +
                             u"\" customMedia_iccProfile=\"" + escaped(medium.colourProfile) + u"\">" +
                             CustomMediaList::keywordOf(entry) + u"<constraint>ForcePrintQualityTo" +
                             escaped(medium.quality) + u"</constraint>";
    if (isStiff)
        element +=
            u"<constraint>Borderless_Not_Supported</constraint>"
            u"<constraint>InputBin_Tray1_Not_Supported</constraint>";
    // The last bracket is left off here, as the first one is above.
    element += u"</option";
    // Measured after the escaping, which lengthens the names. An element that is too long is
    // refused, since a shortened one would lack its end.
    if (element.size() > kLongest) return {};
    return element;
}

/// Where the options of the paper types lie in the document, up to their own names.
std::optional<std::u16string> placeOfOptions(const KfgLibrary& library) {
    if (!library->KFGSetContextPRV(kMediaTypes) || !library->KFGContextToFlatContext()) return {};
    std::u16string place = library.flatContext();
    // Starts before the last character to skip a closing slash: "a/b/option[0]/" gives "a/b/". For
    // a text shorter than two the subtraction wraps and the search begins at the end; the next
    // line turns such texts away.
    const std::size_t end = place.find_last_of(u'/', place.size() - 2);
    if (place.size() < 2 || end == place.npos) return {};
    // The slash stays, so that replaceMedia() can append "option[3]" directly.
    return place.substr(0, end + 1);
}

bool replaceMedia(const KfgLibrary& library, const std::vector<std::u16string>& elements) {
    const auto place = placeOfOptions(library);
    if (!place) return false;
    // The position in this list serves as the index in the document, so both must have the same
    // order.
    const auto options = library.options(kMediaTypes);
    // From the last, since the places behind a removed one change.
    for (std::size_t i = options.size(); i-- > 0;) {
        const std::u16string option = *place + formatText(u"option[%d]", {static_cast<int>(i)});
        // Options without the custom mark in their name stay, but they still count for the index.
        if (options[i].find(kCustomMedia) != std::u16string::npos &&
            !library->KFGRemoveElement(option.c_str()))
            return false;
    }
    // With an empty list nothing is added, and the export just clears out the earlier custom
    // types.
    for (const std::u16string& element : elements)
        if (!library->KFGCreateChildElement(place->c_str(), element.c_str())) return false;
    return true;
}
}  // namespace

bool exportCustomMedia(const CustomMediaList& list, HANDLE printer, const WCHAR* printerName) {
    // Any number but 0 stops the export; a missing value counts as 0.
    if (readPrinterNumber(printer, nullptr, u"KFGExportActive").value_or(0)) return false;
    std::vector<std::u16string> elements;
    for (std::size_t i = 0; i < list.media().size(); ++i) {
        const auto element = elementOf(list, i);
        if (!element) return false;
        elements.push_back(*element);
    }
    const std::u16string file = configurationFileOf(printerName);
    const auto folder = driverFolder(printer);
    const auto library = folder && !file.empty()
                             ? KfgLibrary::load(*folder + u'\\' + kKfgLibrary, KfgLibrary::Functions::All)
                             : nullptr;
    if (!library) return false;
    const KfgDocument configuration = KfgDocument::ofFile(*library, file);
    // The order keeps a half-changed list out of the file: save() is reached when all removals and
    // additions have succeeded.
    return configuration && replaceMedia(*library, elements) && library->save(file);
}
