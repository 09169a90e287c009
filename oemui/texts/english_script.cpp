// Writes the table of English texts as a resource script.
#include <fstream>
#include <iostream>

#include "english_texts.h"

static std::string utf8(std::u16string_view text) {
    std::string result;
    for (const char32_t c : text) {
        if (c < 0x80) {
            if (c == '"' || c == '\\') result += '\\';
            if (c == '\n')
                result += "\\n";
            else
                result += static_cast<char>(c);
        } else if (c < 0x800) {
            result += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
        } else {
            result += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3F)),
                       static_cast<char>(0x80 | (c & 0x3F))};
        }
    }
    return result;
}

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "usage: english_script FILE\n";
        return 2;
    }
    std::ofstream script(arguments[1]);
    script << "LANGUAGE 9, 1\nSTRINGTABLE\nBEGIN\n";
    for (const EnglishText& text : englishTexts())
        script << "    " << text.number << " \"" << utf8(text.text) << "\"\n";
    script << "END\n";
    script.close();
    return script ? 0 : 1;
}
