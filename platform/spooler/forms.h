// Paper sizes by name: those built in and those that users added.
#pragma once

#include <winspool.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform::spooler {

struct Form {
    std::u16string name;
    DWORD flags = FORM_USER;
    SIZE size{};  // thousandths of a millimetre
    RECT area{};  // that can be printed
};

/// In the order of their numbers: the form at index 0 is paper size 1 of a DEVMODE.
std::vector<Form> allForms();
/// Called after each change of the forms, on the thread that made it.
void watchForms(std::function<void()> changed);
std::optional<Form> findForm(std::u16string_view name);

}  // namespace platform::spooler
