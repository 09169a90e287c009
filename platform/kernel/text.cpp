/*
 * Converts between UTF-8 and UTF-16 through QString, and compares names by folding their case.
 */
#include "kernel/text.h"

#include <QString>

namespace platform {

std::string toUtf8(std::u16string_view text) {
    return QStringView(text.data(), static_cast<qsizetype>(text.size())).toUtf8().toStdString();
}

std::u16string toUtf16(std::string_view text) {
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size())).toStdU16String();
}

std::u16string foldCase(std::u16string_view text) {
    std::u16string folded(text);
    // Each unit is folded by itself, 'A' (65) becoming 'a' (97), so the length never changes;
    // equalNoCase() relies on that when it compares sizes first.
    for (char16_t& unit : folded)
        unit = unit < 0x80 ? static_cast<char16_t>(unit >= u'A' && unit <= u'Z' ? unit + 32 : unit)
                           : QChar(unit).toLower().unicode();
    return folded;
}

bool equalNoCase(std::u16string_view first, std::u16string_view second) {
    return first.size() == second.size() && foldCase(first) == foldCase(second);
}

}  // namespace platform
