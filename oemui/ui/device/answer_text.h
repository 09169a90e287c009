// Texts among the device's answers. Two bytes before them may tell how they are written.
#pragma once

#include <windows.h>
#include <span>
#include <string>

using AnswerBytes = std::span<const BYTE>;

enum class TextMark { None, OneByte, Wide, Utf8 };
TextMark textMarkOf(AnswerBytes answer);
/// The text behind the mark, or the whole answer read as one character for each byte.
std::u16string answerText(AnswerBytes answer);
/// What follows the mark.
AnswerBytes withoutMark(AnswerBytes answer);

/// Whether every byte is a printable character; the last one may end the text.
bool isPrintable(AnswerBytes answer);
