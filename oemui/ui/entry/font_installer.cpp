/*
 * Lets a person choose soft fonts for a printer and keeps them together in one file, whose path
 * stands in the printer's data. The work has two stages: show() edits a copy of the list and holds
 * it in memory after OK, and install() later writes it to a new file and points the printer there.
 * The next show() starts from the list still held, or else from the file that the printer names.
 * The dialog, the reader and the writer share one form, a name with the font's bytes.
 */
#include "entry/font_installer.h"

#include <objbase.h>
#include <algorithm>
#include <cstring>

#include "printer_data.h"
#include "resources/font_installer.h"
#include "sheets/settings_dialog.h"
#include "spooler_query.h"
#include "text.h"
#include "windows/window_tools.h"

// --- files

namespace {
constexpr char kMark[4] = {'U', 'F', 'F', '1'};
constexpr WCHAR kFontFile[] = u"ExternalFontFile";
// 64 MB, for one font as it is read and for the whole collection as it is written. Two fonts of 40
// MB can each be read, but a collection of both is refused.
constexpr DWORD kLargestFile = 64 << 20;

std::optional<std::vector<BYTE>> readFile(const std::u16string& path) {
    const KernelHandle file(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                        FILE_ATTRIBUTE_NORMAL, nullptr));
    if (!file) return {};
    const DWORD size = GetFileSize(file.get(), nullptr);
    // This also catches a failed size query, which gives 0xFFFFFFFF and so lies above the limit.
    if (size > kLargestFile) return {};
    std::vector<BYTE> bytes(size);
    DWORD read = 0;
    if (!ReadFile(file.get(), bytes.data(), size, &read, nullptr) || read != size) return {};
    return bytes;
}

bool writeFile(const std::u16string& path, const std::vector<BYTE>& bytes) {
    const KernelHandle file(
        CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, FILE_ATTRIBUTE_NORMAL, nullptr));
    DWORD written = 0;
    return file && WriteFile(file.get(), bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) &&
           written == bytes.size();
}

void append(std::vector<BYTE>& to, const void* data, std::size_t bytes) {
    const auto* const first = static_cast<const BYTE*>(data);
    to.insert(to.end(), first, first + bytes);
}

/// A length and that many bytes. False behind the end.
bool take(std::span<const BYTE>& from, std::span<const BYTE>& piece) {
    std::uint32_t length;
    if (from.size() < sizeof length) return false;
    std::memcpy(&length, from.data(), sizeof length);
    from = from.subspan(sizeof length);
    // Checked before the cut, as a span must not be cut behind its end. The piece is a view into
    // the caller's bytes and lives no longer than they do.
    if (length > from.size()) return false;
    piece = from.first(length);
    from = from.subspan(length);
    return true;
}
}  // namespace

// The mark, then for each font its name and its data, each behind its length in bytes.
bool writeFontFile(const std::u16string& path, const std::vector<SoftFont>& fonts) {
    // One font named A.ttf with 1000 bytes of data takes 4 + 10 + 4 + 1000 bytes, since a
    // character has two; with the mark the file has 1022.
    std::vector<BYTE> bytes(std::begin(kMark), std::end(kMark));
    for (const SoftFont& font : fonts) {
        const auto nameBytes = static_cast<std::uint32_t>(font.name.size() * sizeof(WCHAR));
        const auto dataBytes = static_cast<std::uint32_t>(font.data.size());
        append(bytes, &nameBytes, sizeof nameBytes);
        append(bytes, font.name.data(), nameBytes);
        append(bytes, &dataBytes, sizeof dataBytes);
        append(bytes, font.data.data(), dataBytes);
    }
    // The size is tested first, so a collection that is too large leaves no file behind.
    return bytes.size() <= kLargestFile && writeFile(path, bytes);
}

std::optional<std::vector<SoftFont>> readFontFile(const std::u16string& path) {
    const auto bytes = readFile(path);
    if (!bytes || bytes->size() < sizeof kMark || std::memcmp(bytes->data(), kMark, sizeof kMark) != 0)
        return {};
    std::vector<SoftFont> fonts;
    std::span<const BYTE> rest(bytes->data() + sizeof kMark, bytes->size() - sizeof kMark), name, data;
    while (!rest.empty()) {
        // One entry cut short rejects the whole file. A file with nothing but the mark is valid
        // and gives an empty list.
        if (!take(rest, name) || !take(rest, data)) return {};
        // Only whole characters count: 11 bytes of name give 5 characters, and the copy below
        // takes 10 bytes.
        SoftFont font{std::u16string(name.size() / sizeof(WCHAR), u'\0'), {data.begin(), data.end()}};
        std::memcpy(font.name.data(), name.data(), font.name.size() * sizeof(WCHAR));
        fonts.push_back(std::move(font));
    }
    return fonts;
}

// --- the dialog

namespace {
constexpr int kTitle = 9430, kMemory = 9436, kUnreadable = 9437;

constexpr SettingRow kRows[] = {
    {.control = IDC_STA_FONT_FOLDER, .text = 9431, .kind = RowKind::Text},
    {.control = IDC_STA_FONTS_FOUND, .text = 9432, .kind = RowKind::Text},
    {.control = IDC_ADD_FONTS, .text = 9433, .kind = RowKind::Button},
    {.control = IDC_REMOVE_FONTS, .text = 9434, .kind = RowKind::Button},
    {.control = IDC_STA_FONTS_INSTALLED, .text = 9435, .kind = RowKind::Text},
    kOkButton,
    kCancelButton,
};

// Works directly on the list it is given, also before OK. Whoever opens it must pass a copy if
// Cancel is to undo anything.
class FontDialog : public SettingsDialog {
public:
    FontDialog(CZVUiContext& sheet, std::vector<SoftFont>& installed)
        : SettingsDialog(sheet), fonts(installed) {}

protected:
    std::span<const SettingRow> rows() const override { return kRows; }

    void onOpen() override {
        setText(window, kTitle);
        readFromLeft(control(IDC_FONT_FOLDER));
        WCHAR folder[MAX_PATH];
        const UINT length = GetWindowsDirectoryW(folder, MAX_PATH);
        const std::u16string start = length ? std::u16string(textIn(folder)) + u"\\Fonts" : u"C:\\";
        SetWindowTextW(control(IDC_FONT_FOLDER), start.c_str());
        listFolder();
        listInstalled();
    }

    void onShow() override {
        // Each button follows the selection in its own list, so it can be pressed only while
        // something is chosen there.
        const auto enable = [&](int button, int list) {
            EnableWindow(control(button), SendMessageW(control(list), LB_GETSELCOUNT, 0, 0) > 0);
        };
        enable(IDC_ADD_FONTS, IDC_FONTS_FOUND);
        enable(IDC_REMOVE_FONTS, IDC_FONTS_INSTALLED);
    }

    void onButton(int id) override {
        if (id == IDC_ADD_FONTS) add();
        if (id == IDC_REMOVE_FONTS) remove();
    }

    bool onCommand(int id, int code) override {
        switch (id) {
            case IDC_FONT_FOLDER:
                if (code == EN_CHANGE) listFolder();
                break;
            case IDC_FONTS_FOUND:
                if (code == LBN_DBLCLK) add();
                break;
            case IDC_FONTS_INSTALLED:
                if (code == LBN_DBLCLK) remove();
                break;
            default:
                return SettingsDialog::onCommand(id, code);
        }
        // The cases above may have changed a selection or refilled a list, so the buttons are
        // brought up to date after each of them.
        onShow();
        return true;
    }

private:
    std::u16string folder() const {
        WCHAR text[MAX_PATH];
        GetWindowTextW(control(IDC_FONT_FOLDER), text, MAX_PATH);
        std::u16string path(textIn(text));
        if (!path.empty() && path.back() != u'\\') path += u'\\';
        return path;
    }

    void listFolder() {
        const HWND list = control(IDC_FONTS_FOUND);
        // Emptied first, because this runs again at every change of the folder's text. A path that
        // is only half typed finds nothing and leaves the list empty.
        SendMessageW(list, LB_RESETCONTENT, 0, 0);
        for (const WCHAR* const kind : {u"*.ttf", u"*.sfp", u"*.sfl", u"*.sft"}) {
            WIN32_FIND_DATAW found;
            const FileSearch search(FindFirstFileW((folder() + kind).c_str(), &found));
            if (!search) continue;
            do addEntry(list, found.cFileName);
            while (FindNextFileW(search.get(), &found));
        }
    }

    void listInstalled() {
        const HWND list = control(IDC_FONTS_INSTALLED);
        SendMessageW(list, LB_RESETCONTENT, 0, 0);
        std::size_t bytes = 0;
        for (const SoftFont& font : fonts) {
            addEntry(list, font.name.c_str());
            bytes += font.data.size();
        }
        // Rounded up, so 1 byte shows as 1 and 1025 bytes as 2. Without any font data the text is
        // empty instead of a zero.
        const auto kilobytes = static_cast<std::int64_t>((bytes + 1023) / 1024);
        SetWindowTextW(control(IDC_FONTS_SIZE),
                       bytes ? formatText(sheet.text(kMemory), {kilobytes}).c_str() : u"");
    }

    static void addEntry(HWND list, const WCHAR* text) {
        SendMessageW(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    }

    std::vector<std::u16string> selected(int id) const {
        const HWND list = control(id);
        // The count is negative if the list box reports an error; the lower bound of 0 keeps that
        // from becoming a huge size.
        std::vector<int> places(
            static_cast<std::size_t>(std::max<LRESULT>(SendMessageW(list, LB_GETSELCOUNT, 0, 0), 0)));
        SendMessageW(list, LB_GETSELITEMS, places.size(), reinterpret_cast<LPARAM>(places.data()));
        // The names are copied out before anything is changed, since refilling a list would make
        // the places meaningless.
        std::vector<std::u16string> names;
        for (const int place : places) {
            WCHAR name[MAX_PATH] = {};
            const auto at = static_cast<WPARAM>(place);
            if (SendMessageW(list, LB_GETTEXTLEN, at, 0) >= MAX_PATH) continue;
            SendMessageW(list, LB_GETTEXT, at, reinterpret_cast<LPARAM>(name));
            names.emplace_back(textIn(name));
        }
        return names;
    }

    void forget(const std::u16string& name) {
        std::erase_if(fonts, [&](const SoftFont& font) { return equalNoCase(font.name, name); });
    }

    void add() {
        for (const std::u16string& name : selected(IDC_FONTS_FOUND)) {
            // Read before the old entry is dropped: if the file can't be read, an installed font
            // of that name stays, and the loop goes on with the next one.
            auto data = readFile(folder() + name);
            if (!data) {
                MessageBoxW(window, formatText(sheet.text(kUnreadable), {name}).c_str(),
                            sheet.text(kTitle).c_str(), MB_OK | MB_ICONWARNING);
                continue;
            }
            // Keeps one entry for each name, whatever its case. Adding arial.ttf replaces
            // Arial.ttf and puts it at the end.
            forget(name);
            fonts.push_back({name, std::move(*data)});
        }
        listInstalled();
    }

    void remove() {
        for (const std::u16string& name : selected(IDC_FONTS_INSTALLED)) forget(name);
        listInstalled();
        SetFocus(control(IDC_FONTS_INSTALLED));  // nothing is chosen there now, so the button goes out of use
    }

    std::vector<SoftFont>& fonts;
};
}  // namespace

// --- the installer

void FontInstaller::show(HWND owner, CZVUiContext& sheet, HANDLE printer) {
    const auto stored = readPrinterText(printer, nullptr, kFontFile);
    // A list confirmed earlier but not yet installed goes before the printer's file. With no file,
    // or one that can't be read, the dialog starts empty.
    auto fonts =
        chosen ? *chosen : (stored ? readFontFile(*stored) : std::nullopt).value_or(std::vector<SoftFont>());
    FontDialog dialog(sheet, fonts);
    if (dialog.showModal(owner, {IDD_DLG_FONTINSTALL, IDD_DLG_FONTINSTALL_RTL}) == IDOK)
        chosen = std::move(fonts);
}

/// Printer data may name any file: only what was made here goes.
static void removeFontFile(const std::u16string& path, const std::u16string& folder) {
    // The path must be in this folder, begin with the brace of a GUID and have no further
    // separator behind the folder, so nothing in a subfolder matches. An empty path fails the
    // first test and deletes nothing.
    const bool isOurs = path.starts_with(folder + u"\\{") && path.ends_with(u"}.UFF") &&
                        path.find_first_of(u"\\/", folder.size() + 1) == path.npos;
    if (isOurs) DeleteFileW(path.c_str());
}

bool FontInstaller::install(HANDLE printer) {
    // Taking the list out clears it, so it is installed once. Without a confirmed list there is
    // nothing to do, which counts as success.
    const auto fonts = std::exchange(chosen, std::nullopt);
    if (!fonts) return true;
    const auto driver = driverFolder(printer);
    GUID guid;
    WCHAR name[40];
    if (!driver || FAILED(CoCreateGuid(&guid)) || StringFromGUID2(guid, name, std::size(name)) == 0)
        return false;
    const std::u16string folder = *driver + u"\\unifont";
    // The result isn't looked at, because the folder usually exists already; if it can't be made,
    // writing the file fails.
    CreateDirectoryW(folder.c_str(), nullptr);
    const std::u16string path = folder + u'\\' + name + u".UFF";
    const auto former = readPrinterText(printer, nullptr, kFontFile);
    // The order matters: the printer's data names the new file only once it is completely written.
    // If either step fails, the former path stays in force and the new file is removed below.
    const bool isInstalled =
        writeFontFile(path, *fonts) && writePrinterText(printer, nullptr, kFontFile, path);
    // A job that reads the former one just now keeps it.
    removeFontFile(isInstalled ? former.value_or(u"") : path, folder);
    return isInstalled;
}
