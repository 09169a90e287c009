// Fields in which what is typed replaces what stands there, though a click sets the caret.
#pragma once

#include <string>

#include "windows/subclassed_control.h"

/// A number is selected as the keyboard comes, and by a click where nobody typed since. The next click sets
/// the caret, but never among dots.
class ReplacedNumber final : public SubclassedControl {
private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};

/// Words that only ask for others, such as "Untitled", go with the first letter, wherever the caret is.
class AskingField final : public SubclassedControl {
public:
    void ask(std::u16string words) { question = std::move(words); }

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::u16string question;
};
