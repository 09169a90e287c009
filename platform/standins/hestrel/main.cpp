// hestrel PRINTER LOCALE add_paper: asks for a new paper type and keeps it where the printers' pages look for
// the user's own ones. Other commands have nothing to do here.
#include <windows.h>

#include <string>
#include <string_view>

#include "dialog.h"
#include "kernel/machine.h"
#include "kernel/private_files.h"
#include "owned.h"
#include "testing/dialog_builder.h"
#include "text.h"
#include "window/display.h"

namespace {
constexpr WCHAR kMedia[] = u"Software\\Quorvane\\AddNewPaper\\MediaList";
constexpr const WCHAR* kCategories[] = {
    u"Plain paper", u"Coated inkjet",    u"Photo",        u"Photo rag",       u"Watercolor",
    u"Canvas",      u"Rigid watercolor", u"Rigid Canvas", u"Rigid Photo rag", u"Brochure"};

enum Control { kName = 1001, kCategory };

/// Under its name, so that a paper of the same name is replaced.
bool keepPaper(const std::u16string& name, const std::u16string& category) {
    RegistryKey key;
    if (RegCreateKeyExW(HKEY_CURRENT_USER, (kMedia + (u'\\' + name)).c_str(), 0, nullptr, 0, KEY_WRITE,
                        nullptr, key.receive(), nullptr) != ERROR_SUCCESS)
        return false;
    const std::pair<const WCHAR*, std::u16string> values[] = {
        {u"Name", name}, {u"Category", category}, {u"Quality", u"Normal"}, {u"ICCProfile", u""}};
    for (const auto& [value, text] : values)
        RegSetValueExW(key.get(), value, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                       static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
    return true;
}

class NewPaper : public Dialog {
public:
    INT_PTR open() {
        const auto dialog = platform::testing::DialogBuilder(u"New paper type", 200, 78)
                                .label(u"&Name:", -1, 7, 10, 45)
                                .edit(kName, 55, 8, 138)
                                .label(u"&Made of:", -1, 7, 28, 45)
                                .add(u"ComboBox", u"", kCategory, 55, 26, 138, 120,
                                     CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP)
                                .button(u"OK", IDOK, 89, 57, 50, BS_DEFPUSHBUTTON)
                                .button(u"Cancel", IDCANCEL, 143, 57)
                                .build();
        return DialogBoxIndirectParamW(nullptr, dialog.data(), nullptr, procedure,
                                       reinterpret_cast<LPARAM>(static_cast<Dialog*>(this)));
    }

private:
    void setText(HWND, int) const override {}
    BOOL onInit() override {
        constexpr int kMostCharacters = 63;
        SendDlgItemMessageW(window, kName, EM_LIMITTEXT, kMostCharacters, 0);
        for (const WCHAR* category : kCategories)
            SendDlgItemMessageW(window, kCategory, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(category));
        SendDlgItemMessageW(window, kCategory, CB_SETCURSEL, 0, 0);
        EnableWindow(GetDlgItem(window, IDOK), FALSE);
        return TRUE;
    }
    std::u16string typed() const {
        WCHAR name[64] = {};
        GetDlgItemTextW(window, kName, name, static_cast<int>(std::size(name)));
        const std::u16string_view all = textIn(name);
        const std::size_t begin = all.find_first_not_of(u' ');
        return begin == all.npos ? u""
                                 : std::u16string(all.substr(begin, all.find_last_not_of(u' ') + 1 - begin));
    }
    bool onCommand(int control, int code) override {
        if (control == kName && code == EN_CHANGE) {
            const std::u16string name = typed();  // a backslash would lead to another key
            EnableWindow(GetDlgItem(window, IDOK), !name.empty() && name.find(u'\\') == name.npos);
            return true;
        }
        if (control == IDOK) {
            const LRESULT category = SendDlgItemMessageW(window, kCategory, CB_GETCURSEL, 0, 0);
            if (!keepPaper(typed(), kCategories[category])) return true;
        }
        if (control == IDOK || control == IDCANCEL) EndDialog(window, control);
        return control == IDOK || control == IDCANCEL;
    }
};
}  // namespace

int main(int count, char** arguments) {
    if (count < 2 || std::string_view(arguments[count - 1]) != "add_paper") return 0;
    platform::keepNewFilesPrivate();
    platform::endProcess(platform::window::runWithDisplay(
        [] { return platform::window::hasDisplay() && NewPaper().open() == IDOK ? 0 : 1; }));
}
