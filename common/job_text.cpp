#include "job_text.h"

#include <algorithm>

JobTextEncoding jobTextEncoding(std::u16string_view name) {
    if (name == u"UTF8") return JobTextEncoding::Utf8;
    return name == u"8bitEncoding" ? JobTextEncoding::EightBit : JobTextEncoding::SevenBit;
}

namespace {
// What no printer's panel can show: controls, directions, private and unassigned places, and halves of pairs.
constexpr struct {
    WCHAR first, last;
} kUnshown[] = {{0x0000, 0x001F}, {0x007F, 0x009F}, {0x00AD, 0x00AD}, {0x200B, 0x200F}, {0x2028, 0x202E},
                {0x2060, 0x206F}, {0xD800, 0xF8FF}, {0xFEFF, 0xFEFF}, {0xFFF0, 0xFFFF}};

bool fits(WCHAR c, JobTextEncoding encoding) {
    if (c == u'"') return false;  // ends the name in the printer's job language
    if (encoding != JobTextEncoding::Utf8)
        return c >= 32 && c <= (encoding == JobTextEncoding::EightBit ? 255 : 126);
    return std::none_of(std::begin(kUnshown), std::end(kUnshown),
                        [c](const auto& range) { return c >= range.first && c <= range.last; });
}
}  // namespace

bool sanitizeJobText(std::u16string& text, JobTextEncoding encoding) {
    bool replaced = false;
    for (WCHAR& c : text) {
        if (fits(c, encoding)) continue;
        c = u'~';
        replaced = true;
    }
    if (replaced && text.find_first_not_of(u'~') == text.npos) text.clear();
    return replaced;
}
