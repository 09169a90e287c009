// Asks for a new paper type. "hestrel PRINTER LOCALE add_paper" adds it to the list that the printer keeps
// for its driver, "hestrel" alone to the user's own list. Other commands have nothing to do here.
#include <windows.h>

#include <algorithm>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "controls.h"
#include "dialog.h"
#include "kernel/languages.h"
#include "kernel/machine.h"
#include "kernel/private_files.h"
#include "kernel/text.h"
#include "own_module.h"
#include "owned.h"
#include "printer_data.h"
#include "registry_value.h"
#include "string_table.h"
#include "text.h"
#include "window/display.h"

namespace {
constexpr WCHAR kPapers[] = u"PrinterDriverData\\PaperList";
struct Kind {
    const WCHAR* name;  // under which it is kept
    int text;
    DWORD code = 0;                    // by which devices know it
    const WCHAR* quality = u"Normal";  // at which it is printed
};
constexpr Kind kPrintersKinds[] = {{u"Plain paper", IDS_PLAIN, 1000}, {u"Coated paper", IDS_COATED, 1100},
                                   {u"Photo paper", IDS_PHOTO, 2000}, {u"Photo rag", IDS_PHOTO_RAG, 4020},
                                   {u"Canvas", IDS_CANVAS, 4000},     {u"Watercolor", IDS_WATERCOLOR, 4010},
                                   {u"Film", IDS_FILM, 3100},         {u"Backlit", IDS_BACKLIT, 3200}};
constexpr Kind kUsersKinds[] = {{u"Plain paper", IDS_PLAIN},
                                {u"Brochure", IDS_BROCHURE},
                                {u"Coated inkjet", IDS_COATED_INKJET},
                                {.name = u"Photo", .text = IDS_PHOTO, .quality = u"Best"},
                                {.name = u"Photo rag", .text = IDS_PHOTO_RAG, .quality = u"Best"},
                                {.name = u"Canvas", .text = IDS_CANVAS, .quality = u"Best"},
                                {.name = u"Watercolor", .text = IDS_WATERCOLOR, .quality = u"Best"}};

using Keep = std::function<bool(const std::u16string& name, const Kind& kind)>;

/// A paper of the same name is replaced, here as below.
bool keepForPrinter(HANDLE printer, const std::u16string& name, const Kind& kind) {
    const DWORD count = readPrinterNumber(printer, kPapers, u"PaperCount").value_or(0);
    const auto keyOf = [](DWORD paper) { return formatText(u"%s\\Paper%d", {kPapers, paper}); };
    DWORD paper = 1;
    while (paper <= count && readPrinterText(printer, keyOf(paper).c_str(), u"Name") != name) ++paper;
    const std::u16string key = keyOf(paper);
    const std::pair<const WCHAR*, std::u16string> values[] = {
        {u"Id", formatText(u"User%d", {paper})},
        {u"OriginalPaperId", formatText(u"%d", {kind.code})},
        {u"Name", name},
        {u"Category", kind.name}};
    for (const auto& [value, text] : values)
        if (!writePrinterText(printer, key.c_str(), value, text)) return false;
    return writePrinterNumber(printer, kPapers, u"IsUpdated", 1) &&
           writePrinterNumber(printer, kPapers, u"PaperCount", std::max(paper, count));
}

bool keepForUser(const std::u16string& name, const Kind& kind) {
    constexpr int kMost = 40;  // that drivers have places for
    for (int paper = 1; paper <= kMost; ++paper) {
        const std::u16string path = formatText(u"%sAddNewPaper\\MediaList\\Paper%02d", {kMakerKey, paper});
        const auto taken = readRegistryValue(HKEY_CURRENT_USER, path.c_str(), u"Name");
        if (taken && taken->text() != name) continue;
        RegistryKey key;
        if (RegCreateKeyExW(HKEY_CURRENT_USER, path.c_str(), 0, nullptr, 0, KEY_SET_VALUE, nullptr,
                            key.receive(), nullptr) != ERROR_SUCCESS)
            return false;
        const std::pair<const WCHAR*, std::u16string_view> values[] = {{u"Category", kind.name},
                                                                       {u"Quality", kind.quality},
                                                                       {u"ICCProfile", u"Not Profiled"},
                                                                       {u"Name", name}};
        return std::all_of(std::begin(values), std::end(values), [&](const auto& value) {
            const std::u16string text(value.second);
            return RegSetValueExW(key.get(), value.first, 0, REG_SZ,
                                  reinterpret_cast<const BYTE*>(text.c_str()),
                                  static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR))) == ERROR_SUCCESS;
        });
    }
    return false;
}

class NewPaper : public Dialog {
public:
    NewPaper(std::span<const Kind> offered, Keep keepIt) : kinds(offered), keep(std::move(keepIt)) {}
    INT_PTR open() { return showModal(ownModule(), nullptr, IDD_NEW_PAPER, IDD_NEW_PAPER_RTL); }

private:
    static std::u16string text(int number) { return findText(ownModule(), number).value_or(u""); }
    std::span<const ControlText> captions() const override {
        static constexpr ControlText kCaptions[] = {
            {IDC_NAME_LABEL, IDS_NAME}, {IDC_KIND_LABEL, IDS_KIND}, {IDOK, IDS_OK}, {IDCANCEL, IDS_CANCEL}};
        return kCaptions;
    }
    void setText(HWND control, int number) const override { SetWindowTextW(control, text(number).c_str()); }
    BOOL onInit() override {
        constexpr int kMostCharacters = 63;
        setText(window, IDS_NEW_PAPER);
        SendDlgItemMessageW(window, IDC_NAME, EM_LIMITTEXT, kMostCharacters, 0);
        for (const Kind& kind : kinds)
            SendDlgItemMessageW(window, IDC_KIND, CB_ADDSTRING, 0,
                                reinterpret_cast<LPARAM>(text(kind.text).c_str()));
        SendDlgItemMessageW(window, IDC_KIND, CB_SETCURSEL, 0, 0);
        EnableWindow(GetDlgItem(window, IDOK), FALSE);
        return TRUE;
    }
    std::u16string typed() const {
        WCHAR name[64] = {};
        GetDlgItemTextW(window, IDC_NAME, name, static_cast<int>(std::size(name)));
        const std::u16string_view all = textIn(name);
        const std::size_t begin = all.find_first_not_of(u' ');
        return begin == all.npos ? u""
                                 : std::u16string(all.substr(begin, all.find_last_not_of(u' ') + 1 - begin));
    }
    bool onCommand(int control, int code) override {
        if (control == IDC_NAME && code == EN_CHANGE) {
            const std::u16string name = typed();
            EnableWindow(GetDlgItem(window, IDOK), !name.empty());
            return true;
        }
        if (control == IDOK) {
            const LRESULT kind = SendDlgItemMessageW(window, IDC_KIND, CB_GETCURSEL, 0, 0);
            if (!keep(typed(), kinds[static_cast<std::size_t>(kind)])) {
                MessageBoxW(window, text(IDS_NOT_KEPT).c_str(), text(IDS_NEW_PAPER).c_str(),
                            MB_OK | MB_ICONERROR);
                return true;
            }
        }
        if (control == IDOK || control == IDCANCEL) EndDialog(window, control);
        return control == IDOK || control == IDCANCEL;
    }

    const std::span<const Kind> kinds;
    const Keep keep;
};

int ask(std::span<const Kind> kinds, Keep keep) {
    return NewPaper(kinds, std::move(keep)).open() == IDOK ? 0 : 1;
}
int askForPrinter(const std::u16string& name) {
    const Printer printer(name.c_str(), PRINTER_ALL_ACCESS);
    if (!printer) return 1;
    return ask(kPrintersKinds, [&](const std::u16string& paper, const Kind& kind) {
        return keepForPrinter(printer.get(), paper, kind);
    });
}
}  // namespace

int main(int count, char** arguments) {
    const bool isForUser = count == 1;
    if (!isForUser && (count != 4 || std::string_view(arguments[3]) != "add_paper")) return 0;
    platform::keepNewFilesPrivate();
    platform::speakThePersonsLanguage();
    resetUiLanguage();
    platform::endProcess(platform::window::runWithDisplay([&] {
        if (!platform::window::hasDisplay()) return 1;
        return isForUser ? ask(kUsersKinds, keepForUser) : askForPrinter(platform::toUtf16(arguments[1]));
    }));
}
