// resource_compiler [-I FOLDER]... SCRIPT OUT: turns a resource script into the block that a library carries.
// Also writes OUT.d, the list of files that the result depends on.
#include <cstdio>
#include <fstream>

#include "kernel/text.h"
#include "resources/compiler/bytes.h"
#include "resources/compiler/dialog.h"
#include "resources/compiler/pictures.h"
#include "resources/compiler/version.h"
#include "resources/format.h"

using namespace resources;

namespace {

enum Type : std::uint16_t {
    Cursor = 1,
    Bitmap,
    Icon,
    Menu,
    DialogBox,
    Texts,
    RawData = 10,
    CursorGroup = 12,
    IconGroup = 14,
    Version = 16,
    Manifest = 24
};

constexpr struct {
    const char* keyword;
    Type type;
} kTypes[] = {{"CURSOR", Cursor},      {"BITMAP", Bitmap},  {"ICON", Icon},           {"DIALOG", DialogBox},
              {"DIALOGEX", DialogBox}, {"RCDATA", RawData}, {"VERSIONINFO", Version}, {"MANIFEST", Manifest}};

struct Resource {
    Named type, name;
    std::uint32_t language = 0;
    std::vector<std::uint8_t> data;
    Place place;
    std::optional<Dialog> dialog;
    std::optional<std::uint32_t> mirrors;              // the dialog that this one is the twin of
    std::vector<std::optional<std::u16string>> texts;  // of a block of 16
};

bool same(const Named& first, const Named& second) {
    return first.number == second.number && platform::equalNoCase(first.text, second.text);
}

class Compiler {
public:
    explicit Compiler(Script& script) : script_(script) {}

    std::vector<std::uint8_t> run() {
        while (script_.peek().kind != TokenKind::End) statement();
        for (Resource& resource : all_) finish(resource);
        return written();
    }

private:
    void statement() {
        if (script_.acceptWord("LANGUAGE")) {
            language_ = readLanguage();
        } else if (script_.acceptWord("STRINGTABLE")) {
            readTexts();
        } else {
            readResource();
        }
    }

    std::uint32_t readLanguage() {
        const std::uint32_t primary = script_.number("a language");
        script_.expectSign(",");
        return script_.number("a sublanguage") << 10 | primary;
    }

    void readTexts() {
        const std::uint32_t language = script_.acceptWord("LANGUAGE") ? readLanguage() : language_;
        script_.expectBegin();
        while (!script_.acceptEnd()) {
            const Place place = script_.peek().place;
            const std::uint32_t number = script_.number("a text's number");
            if (number > 0xFFFF) throw ScriptError(place, "a text's number is at most 65535");
            script_.acceptSign(",");
            auto& slot = textBlock(number / 16 + 1, language, place).texts[number % 16];
            if (slot)
                throw ScriptError(place,
                                  "text " + std::to_string(number) + " is there already in this language");
            slot = script_.text("a text");
        }
    }

    Resource& textBlock(std::uint32_t block, std::uint32_t language, const Place& place) {
        for (Resource& resource : all_)
            if (!resource.texts.empty() && resource.language == language && resource.name.number == block)
                return resource;
        all_.push_back({.type = {.number = Texts},
                        .name = {.number = static_cast<std::uint16_t>(block)},
                        .language = language,
                        .place = place});
        all_.back().texts.resize(16);
        return all_.back();
    }

    Named readName(const char* what) {
        if (script_.peekNumber()) return {.number = static_cast<std::uint16_t>(script_.number(what))};
        if (script_.peek().kind == TokenKind::Word) script_.number(what);  // says that the word has no number
        return {.text = script_.text(what)};
    }

    Named readType() {
        for (const auto& known : kTypes)
            if (script_.acceptWord(known.keyword) ||
                script_.acceptWord((std::string("RT_") + known.keyword).c_str()))
                return {.number = known.type};
        return readName("a type");
    }

    void readResource() {
        Resource resource{.language = language_, .place = script_.peek().place};
        resource.name = readName("a resource's number");
        resource.type = readType();
        switch (resource.type.number.value_or(0)) {
            case DialogBox:
                if (script_.acceptWord("MIRRORS"))
                    resource.mirrors = script_.number("a dialog's number");
                else
                    resource.dialog = readDialog(script_);
                break;
            case Version:
                resource.data = readVersion(script_);
                break;
            case Bitmap:
                resource.data = bitmapOf(script_.inputFile(), resource.place);
                break;
            case Icon:
                return readIcon(std::move(resource), false);
            case Cursor:
                return readIcon(std::move(resource), true);
            default:
                resource.data = readData();
                break;
        }
        add(std::move(resource));
    }

    void add(Resource resource) {
        for (const Resource& other : all_)
            if (same(other.type, resource.type) && same(other.name, resource.name) &&
                other.language == resource.language)
                throw ScriptError(resource.place, "this resource is there already, at line " +
                                                      std::to_string(other.place.line));
        all_.push_back(std::move(resource));
    }

    /// Each picture is a resource of its own; the group that the script names lists them.
    void readIcon(Resource group, bool cursor) {
        const std::vector<IconPicture> icons = iconsOf(script_.inputFile(), cursor, group.place);
        Bytes directory;
        directory.u16(0);
        directory.u16(cursor ? 2 : 1);
        directory.u16(static_cast<std::uint32_t>(icons.size()));
        for (const IconPicture& icon : icons) {
            const auto width = static_cast<std::uint32_t>(icon.width),
                       height = static_cast<std::uint32_t>(icon.height);
            if (cursor) {
                directory.u16(width);
                directory.u16(height * 2);
            } else {
                directory.u8(width);
                directory.u8(height);
                directory.u16(0);
            }
            directory.u16(1);
            directory.u16(static_cast<std::uint32_t>(icon.bits));
            directory.u32(static_cast<std::uint32_t>(icon.data.size()));
            directory.u16(++pictures_);
            add({.type = {.number = cursor ? Cursor : Icon},
                 .name = {.number = pictures_},
                 .language = group.language,
                 .data = icon.data,
                 .place = group.place});
        }
        group.type.number = cursor ? CursorGroup : IconGroup;
        group.data = directory.take();
        add(std::move(group));
    }

    /// A file, or numbers and texts in place: 16 bits each unless marked L, texts 8-bit unless marked L.
    std::vector<std::uint8_t> readData() {
        if (script_.peek().kind == TokenKind::Text) {
            const Place place = script_.peek().place;
            return bytesOf(script_.inputFile(), place);
        }
        Bytes out;
        script_.expectBegin();
        while (!script_.acceptEnd()) {
            const Token first = script_.peek();
            if (first.kind != TokenKind::Text) {
                const std::uint32_t value = script_.number("a number");
                first.wide ? out.u32(value) : out.u16(value);
            } else if (const std::u16string text = script_.text("a text"); first.wide) {
                out.units(text);
            } else {
                for (const char byte : platform::toUtf8(text)) out.u8(static_cast<std::uint8_t>(byte));
            }
            script_.acceptSign(",");
        }
        return out.take();
    }

    const Dialog& twinOf(const Resource& resource) const {
        const Resource* found = nullptr;
        for (const Resource& other : all_)
            if (other.dialog && other.name.number == resource.mirrors &&
                (!found || other.language == resource.language))
                found = &other;
        if (!found)
            throw ScriptError(resource.place,
                              "no dialog " + std::to_string(*resource.mirrors) + " to mirror");
        return *found->dialog;
    }

    void finish(Resource& resource) {
        if (resource.dialog) resource.data = templateOf(*resource.dialog);
        if (resource.mirrors) resource.data = templateOf(mirrored(twinOf(resource)));
        if (resource.texts.empty()) return;
        Bytes out;
        for (const auto& text : resource.texts) {
            const std::u16string value = text.value_or(std::u16string());
            if (value.size() > 0xFFFF) throw ScriptError(resource.place, "a text of this block is too long");
            out.u16(static_cast<std::uint32_t>(value.size()));
            out.units(value);
        }
        resource.data = out.take();
    }

    std::vector<std::uint8_t> written() const {
        const std::size_t directory =
            sizeof(platform::ResourceHeader) + all_.size() * sizeof(platform::ResourceEntry);
        Bytes rest;  // texts and data after the directory
        const auto place = [&] { return static_cast<std::uint32_t>(directory + rest.size()); };
        std::map<std::u16string, std::uint32_t>
            names;  // each stands once, so that equal names are equal numbers
        const auto named = [&](const Named& name) {
            if (name.number) return std::uint32_t{*name.number};
            const auto [found, added] = names.try_emplace(platform::foldCase(name.text), 0);
            if (!added) return found->second;
            rest.align(2);
            found->second = place() | platform::kTextName;
            rest.text(name.text);
            return found->second;
        };
        Bytes entries;
        for (const Resource& resource : all_) {
            entries.u32(named(resource.type));
            entries.u32(named(resource.name));
            entries.u32(resource.language);
            while (place() % 8 != 0) rest.u8(0);
            entries.u32(place());
            entries.u32(static_cast<std::uint32_t>(resource.data.size()));
            rest.append(resource.data);
        }
        Bytes out;
        out.u32(platform::kResourceMagic);
        out.u32(static_cast<std::uint32_t>(all_.size()));
        out.u32(place());
        out.u32(0);
        out.append(entries.data());
        out.append(rest.data());
        return out.take();
    }

    Script& script_;
    std::uint32_t language_ = 0x0409;
    std::uint16_t pictures_ = 0;
    std::vector<Resource> all_;
};

void writeInputs(const std::string& out, const Script& script) {
    std::ofstream list(out + ".d");
    list << out << ":";
    for (const auto& input : script.inputs()) {
        list << " \\\n ";
        for (const char c : input.string()) list << (c == ' ' ? "\\" : "") << c;
    }
    list << "\n";
}

int compile(const std::vector<std::filesystem::path>& folders, const std::string& file,
            const std::string& out) {
    Script script(file, folders);
    const std::vector<std::uint8_t> data = Compiler(script).run();
    std::ofstream written(out, std::ios::binary);
    written.write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));
    writeInputs(out, script);
    written.close();
    if (written) return 0;
    std::fprintf(stderr, "can't write %s\n", out.c_str());
    return 1;
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<std::filesystem::path> folders;
    int at = 1;
    for (; at + 1 < count && std::string_view(arguments[at]) == "-I"; at += 2)
        folders.push_back(arguments[at + 1]);
    if (count - at != 2) {
        std::fprintf(stderr, "usage: resource_compiler [-I FOLDER]... SCRIPT OUT\n");
        return 1;
    }
    try {
        return compile(folders, arguments[at], arguments[at + 1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
