#include "device/answer_text.h"

#include <algorithm>

#include "text.h"

TextMark textMarkOf(AnswerBytes answer) {
    if (answer.size() < 2) return TextMark::None;
    const BYTE first = answer[0], second = answer[1];
    if (first == 1 && (second == 21 || second == 11)) return TextMark::OneByte;
    if (first == 2 && second == 78) return TextMark::Wide;
    return first == 253 && second == 232 ? TextMark::Utf8 : TextMark::None;
}

AnswerBytes withoutMark(AnswerBytes answer) {
    return textMarkOf(answer) == TextMark::None ? answer : answer.subspan(2);
}

std::u16string answerText(AnswerBytes answer) {
    const AnswerBytes bytes = withoutMark(answer);
    std::u16string text;
    switch (textMarkOf(answer)) {
        case TextMark::None:
        case TextMark::OneByte:
            text.assign(bytes.begin(), bytes.end());
            break;
        case TextMark::Wide:
            for (std::size_t at = 0; at + 1 < bytes.size(); at += 2)
                text += static_cast<WCHAR>(bytes[at] | bytes[at + 1] << 8);
            break;
        case TextMark::Utf8:
            text = widen({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, CP_UTF8).value_or(u"");
            break;
    }
    text.resize(std::min(text.find(u'\0'), text.size()));
    return text;
}

bool isPrintable(AnswerBytes answer) {
    if (!answer.empty() && answer.back() == 0) answer = answer.first(answer.size() - 1);
    return std::all_of(answer.begin(), answer.end(), [](BYTE c) { return c >= 0x20 && c <= 0x7E; });
}
