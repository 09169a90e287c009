#include "launch.h"

#include "owned.h"

std::u16string quoted(std::u16string_view argument) {
    std::u16string text = u"\"";
    std::size_t backslashes = 0;
    const auto doubled = [&] { text.append(backslashes, u'\\'); };
    for (const WCHAR c : argument) {
        // Backslashes mean themselves, except before a quote.
        if (c == u'"') {
            doubled();
            text += u'\\';
        }
        backslashes = c == u'\\' ? backslashes + 1 : 0;
        text += c;
    }
    doubled();
    return text += u'"';
}

std::u16string commandLineOf(std::initializer_list<std::u16string_view> arguments) {
    std::u16string line;
    for (const std::u16string_view argument : arguments) {
        if (!line.empty()) line += u' ';
        line += quoted(argument);
    }
    return line;
}

static KernelHandle start(std::u16string_view commandLine, STARTUPINFOW startup) {
    if (commandLine.empty() || commandLine.size() > kLongestCommandLine) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return {};
    }
    std::u16string line(commandLine);  // the call may write to it
    PROCESS_INFORMATION process{};
    startup.cb = sizeof startup;
    if (!CreateProcessW(nullptr, line.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                        &process))
        return {};
    CloseHandle(process.hThread);
    return KernelHandle(process.hProcess);
}

bool launch(std::u16string_view commandLine) {
    return bool(start(commandLine, {}));
}

bool runHidden(std::u16string_view commandLine, DWORD milliseconds) {
    STARTUPINFOW startup{};
    startup.dwFlags = STARTF_USESHOWWINDOW;
    startup.wShowWindow = SW_HIDE;
    const KernelHandle process = start(commandLine, startup);
    return process && WaitForSingleObject(process.get(), milliseconds) == WAIT_OBJECT_0;
}
