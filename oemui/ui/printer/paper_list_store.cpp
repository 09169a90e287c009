/*
 * Reads the paper list from the printer's data, where each paper has a key of its own and its
 * profiles are values with a prefix in that key. Two tables pair the names of values with members,
 * and Key::record fills a record from them, so another plain value needs just a member and a row.
 * Values that can't be read become 0 or empty, so gaps in the data give blank entries instead of
 * ending the read.
 */
#include "printer/paper_list_store.h"

#include <algorithm>

#include "printer_data.h"
#include "text.h"

namespace {
constexpr WCHAR kList[] = u"PrinterDriverData\\PaperList";
// The counts come from outside; no printer has that many.
constexpr DWORD kMostPapers = 200;
constexpr DWORD kMostProfiles = 100;

// Each row sets just one of the two member pointers. Key::record takes the number whenever there
// is no text, so a row with neither would go through a null member pointer.
template <class Record>
struct Field {
    const WCHAR* name;
    std::u16string Record::*text = nullptr;
    DWORD Record::*number = nullptr;
};

constexpr Field<PaperListEntry> kPaperFields[] = {
    {u"Id", &PaperListEntry::id},
    {u"OriginalPaperId", &PaperListEntry::originalId},
    {u"Name", &PaperListEntry::name},
    {u"GlossEnhancerSupport", nullptr, &PaperListEntry::glossEnhancerSupport},
    {u"ExtraPassesSupport", nullptr, &PaperListEntry::extraPassesSupport},
    {u"MaxDetailSupport", nullptr, &PaperListEntry::maximumDetailSupport},
    {u"CutterSupport", nullptr, &PaperListEntry::cutterSupport},
};
constexpr Field<PaperProfile> kProfileFields[] = {
    {u"Name", &PaperProfile::name},
    {u"MaxDetail", nullptr, &PaperProfile::maximumDetail},
    {u"GlossEnhancer", nullptr, &PaperProfile::glossEnhancer},
    {u"ExtraPasses", nullptr, &PaperProfile::extraPasses},
};

/// One key of the list. Its values are read one by one, as the spooler hands them out.
class Key {
public:
    // The handle is borrowed: it isn't closed here and must stay open for as long as the key is
    // used.
    Key(HANDLE printer, std::u16string key) : printer(printer), key(std::move(key)) {}

    DWORD number(const std::u16string& name) const {
        return readPrinterNumber(printer, key.c_str(), name.c_str()).value_or(0);
    }
    /// Longer texts than the utility writes count as none.
    std::u16string text(const std::u16string& name) const {
        // 520 bytes are 260 characters, of which the first 255 are kept. A larger value isn't cut
        // but dropped whole.
        constexpr std::size_t kMostBytes = 520, kMostCharacters = 255;
        const auto value = readPrinterValue(printer, key.c_str(), name.c_str());
        return value && value->bytes.size() <= kMostBytes ? value->text().substr(0, kMostCharacters)
                                                          : std::u16string();
    }
    template <class Record, std::size_t N>
    Record record(const Field<Record> (&fields)[N], const std::u16string& prefix = {}) const {
        Record record;
        for (const Field<Record>& field : fields)
            if (field.text)
                record.*field.text = text(prefix + field.name);
            else
                record.*field.number = number(prefix + field.name);
        return record;
    }

private:
    const HANDLE printer;
    const std::u16string key;
};

PaperListEntry readPaper(const Key& key) {
    PaperListEntry paper = key.record(kPaperFields);
    // Only derived papers keep a name. usersPapers relies on this, as it tells them from the
    // original ones by the name alone.
    if (paper.originalId.empty()) paper.name.clear();
    const DWORD profiles = std::min(key.number(u"ProfileCount"), kMostProfiles);
    // Profiles count from 1, and their values are named like "Profile2-MaxDetail".
    for (DWORD profile = 1; profile <= profiles; ++profile)
        paper.profiles.push_back(key.record(kProfileFields, formatText(u"Profile%d-", {profile})));
    return paper;
}
}  // namespace

std::vector<PaperListEntry> readPaperList(HANDLE printer) {
    std::vector<PaperListEntry> papers;
    // Without a count this is 0 and the list is empty. A stored count of 5000 would read 200
    // papers.
    const DWORD count = std::min(Key(printer, kList).number(u"PaperCount"), kMostPapers);
    for (DWORD paper = 1; paper <= count; ++paper)
        papers.push_back(readPaper(Key(printer, formatText(u"%s\\Paper%d", {kList, paper}))));
    return papers;
}

bool hasPaperList(HANDLE printer) {
    // Tells a missing list from one with a count of 0, which readPaperList can't, as it returns an
    // empty vector for both.
    return readPrinterNumber(printer, kList, u"PaperCount").has_value();
}

std::vector<std::u16string> usersPapers(HANDLE printer) {
    constexpr std::size_t kMost = 20;
    std::vector<std::u16string> names;
    // Names come in the order of the list, and those after the twentieth are left out. Equal names
    // aren't merged.
    for (const PaperListEntry& paper : readPaperList(printer))
        if (!paper.name.empty() && names.size() < kMost) names.push_back(paper.name);
    return names;
}
