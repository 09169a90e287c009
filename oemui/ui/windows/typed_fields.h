// Fields in which what is typed replaces what stands there, though a click sets the caret.
#pragma once

#include <optional>
#include <string>

#include "windows/subclassed_control.h"

/// What stands there is selected as the keyboard comes, and by a click where nobody typed since. The next
/// click sets the caret, but never among dots.
class ReplacedText final : public SubclassedControl {
public:
    /// Other words are a person's own, to be gone on with.
    void replaceOnly(std::u16string words) { replaced = std::move(words); }

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::optional<std::u16string> replaced;
};

/// Words that only ask for others, such as "Untitled", go with the first letter, wherever the caret is.
class AskingField final : public SubclassedControl {
public:
    void ask(std::u16string words) { question = std::move(words); }

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::u16string question;
};
