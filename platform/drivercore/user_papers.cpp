/*
 * Adds the forms that users defined in the spooler to a printer's description, as further papers.
 * Each form is matched with one of the printer's own papers by size and becomes a copy of it with
 * its own name, number, size and margins. Options are numbered through all features, so the new
 * papers shift the numbers behind them, and the combinations of the paper they are like are
 * repeated for them. The result is kept for each description under a lock, and is built again only
 * when the forms differ or after a reset.
 */
#include "drivercore/user_papers.h"

#include <compstui.h>

#include <algorithm>
#include <map>
#include <mutex>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

struct UserForm {
    std::u16string name;
    DWORD number;  // in a DEVMODE
    SIZE size;
    // The edges of the usable area, measured from the top left corner; right and bottom are not
    // margins.
    RECT area;
    bool borderless = false;
    // Decides whether a kept description still holds, so each field that shapes a paper must be
    // compared. A field left out would let an outdated description live on.
    friend bool operator==(const UserForm& a, const UserForm& b) {
        return a.name == b.name && a.number == b.number && a.borderless == b.borderless &&
               a.size.cx == b.size.cx && a.size.cy == b.size.cy &&
               std::equal(&a.area.left, &a.area.left + 4, &b.area.left);
    }
};

// A form's number is its place in the spooler's whole list, counted from 1. Built-in forms are
// skipped but keep their places: a user's form at index 120 has number 121. The loop ends so that
// the highest number stays below DMPAPER_USER. The list is empty when the spooler gives none.
std::vector<UserForm> userForms(HANDLE printer) {
    DWORD needed = 0, count = 0;
    // Fails on purpose, to learn how many bytes are needed.
    EnumFormsW(printer, 1, nullptr, 0, &needed, &count);
    std::vector<BYTE> buffer(needed);
    std::vector<UserForm> forms;
    if (needed == 0 || !EnumFormsW(printer, 1, buffer.data(), needed, &needed, &count)) return forms;
    const auto* all = reinterpret_cast<const FORM_INFO_1W*>(buffer.data());
    // From there on printers number papers of their own.
    for (DWORD i = 0; i < std::min<DWORD>(count, DMPAPER_USER - 1); ++i)
        if (all[i].Flags == FORM_USER)
            forms.push_back({all[i].pName, i + 1, all[i].Size, all[i].ImageableArea});
    return forms;
}

// A value with the form's name is enough; its data isn't read. Without a place or its key all
// forms keep their margins.
void findBorderless(std::vector<UserForm>& forms, const std::string& place) {
    HKEY key = nullptr;
    if (place.empty() ||
        RegOpenKeyExW(HKEY_LOCAL_MACHINE, toUtf16(place).c_str(), 0, KEY_QUERY_VALUE, &key) != ERROR_SUCCESS)
        return;
    for (UserForm& form : forms)
        form.borderless =
            RegQueryValueExW(key, form.name.c_str(), nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
    RegCloseKey(key);
}

/// The printer's own paper that the form is like: of the same size, or of any size within limits; -1 when the
/// printer can't take it.
int likeOf(const Feature& papers, SIZE size) {
    // Forms are measured in thousandths of a millimetre, so this is one millimetre: 210500 matches
    // a width of 210000, 211500 doesn't.
    constexpr LONG tolerance = 1000;
    const auto find = [&](auto fits) {
        const auto found = std::find_if(papers.options.begin(), papers.options.end(), fits);
        return found == papers.options.end() ? -1 : static_cast<int>(found - papers.options.begin());
    };
    // A largest width of 0 marks a paper of fixed size. These are tried first, so that a range of
    // sizes doesn't win over the paper that really matches.
    const int same = find([&](const Option& paper) {
        return paper.largest.cx == 0 && std::abs(paper.size.cx - size.cx) <= tolerance &&
               std::abs(paper.size.cy - size.cy) <= tolerance;
    });
    if (same >= 0) return same;
    return find([&](const Option& paper) {
        return size.cx >= paper.smallest.cx && size.cx <= paper.largest.cx && size.cy >= paper.smallest.cy &&
               size.cy <= paper.largest.cy;
    });
}

// Whatever isn't set here stays as the similar paper has it.
Option paperOf(const UserForm& form, const Option& like) {
    Option paper = like;
    paper.keyword = "Form:" + toUtf8(form.name);
    paper.toldKeyword = like.keyword;
    paper.name = {form.name, 0};
    paper.hidden = false;
    paper.id = form.number;
    paper.size = form.size;
    // No range: the new paper has a fixed size, by the same mark that likeOf looks for.
    paper.smallest = paper.largest = {};
    // What the printer can't reach, or the form keeps free.
    const RECT margins = form.borderless ? RECT{} : like.unprintable;
    // The form's area gives edges, so right and bottom are subtracted from the size. With a width
    // of 100000, a right edge at 97000 and a printer margin of 5000, the larger of 5000 and 3000
    // counts; a borderless form gets 3000.
    paper.unprintable = {std::max(margins.left, form.area.left), std::max(margins.top, form.area.top),
                         std::max(margins.right, form.size.cx - form.area.right),
                         std::max(margins.bottom, form.size.cy - form.area.bottom)};
    return paper;
}

/// Options are numbered through all features: those behind the papers move on. A new paper goes together with
/// what the one goes with that it is like.
void addPapers(Description& description, int feature, const std::vector<std::pair<Option, int>>& added) {
    Feature& papers = description.features[static_cast<std::size_t>(feature)];
    const auto count = static_cast<std::uint32_t>(added.size());
    const std::uint32_t first = description.firstOption[static_cast<std::size_t>(feature)];
    const std::uint32_t end = description.firstOption[static_cast<std::size_t>(feature) + 1];
    // With own papers numbered 10 to 14, the end is 15. Two new ones take 15 and 16, and a feature
    // that began at 15 now begins at 17.
    for (std::uint32_t& start : description.firstOption)
        if (start >= end) start += count;
    // Must happen before the copies below are added: their new numbers are at or above the end and
    // would be moved once more.
    for (auto& combination : description.combinations)
        for (std::uint32_t& option : combination)
            if (option >= end) option += count;
    // Taken before the loop, so that copies aren't copied again.
    const std::size_t known = description.combinations.size();
    for (std::uint32_t i = 0; i < count; ++i) {
        papers.options.push_back(added[i].first);
        const std::uint32_t like = first + static_cast<std::uint32_t>(added[i].second);
        for (std::size_t c = 0; c < known; ++c) {
            const auto& members = description.combinations[c];
            if (std::find(members.begin(), members.end(), like) == members.end()) continue;
            // A copy, made before the list grows: push_back may move the list and leave the
            // reference invalid.
            std::vector<std::uint32_t> same = members;
            std::replace(same.begin(), same.end(), like, end + i);
            description.combinations.push_back(std::move(same));
        }
    }
    // Comes last, when options and combinations have their final numbers.
    indexCombinations(description);
}

/// The last answer for each description: printers are asked about often, and forms change seldom.
struct Known {
    std::vector<UserForm> forms;
    // Null in an entry that was only just created.
    std::shared_ptr<const Description> with;
};
std::mutex knownLock;
// The key shares ownership, so a description stays alive while it has an entry, and no other can
// appear at its address and be taken for it.
std::map<std::shared_ptr<const Description>, Known> known;
// A reset drops the map's references only; callers that still hold a description keep it.
const bool registered = onReset([] {
    std::lock_guard guard(knownLock);
    known.clear();
});

}  // namespace

std::shared_ptr<const Description> withUserPapers(std::shared_ptr<const Description> printers,
                                                  HANDLE printer) {
    const int feature = printers->featureWithRole(DMPUB_FORMNAME);
    std::vector<UserForm> forms = feature < 0 ? std::vector<UserForm>() : userForms(printer);
    if (forms.empty()) return printers;
    // Before the comparison, which looks at this mark as well.
    findBorderless(forms, printers->borderlessForms);
    // Held while the description is built, so a second thread waits and then finds the answer.
    std::lock_guard guard(knownLock);
    Known& answer = known[printers];
    if (answer.with && answer.forms == forms) return answer.with;
    std::vector<std::pair<Option, int>> papers;
    const Feature& own = printers->features[static_cast<std::size_t>(feature)];
    // A form with the name of an own paper is left out, whatever its size; upper and lower case
    // don't matter.
    const auto isKnown = [&](const UserForm& form) {
        return std::any_of(own.options.begin(), own.options.end(),
                           [&](const Option& paper) { return equalNoCase(paper.name.text, form.name); });
    };
    for (const UserForm& form : forms)
        if (const int like = isKnown(form) ? -1 : likeOf(own, form.size); like >= 0)
            papers.emplace_back(paperOf(form, own.options[static_cast<std::size_t>(like)]), like);
    // The given description is shared and const, so the papers go into a copy.
    auto result = std::make_shared<Description>(*printers);
    addPapers(*result, feature, papers);
    answer = {std::move(forms), std::move(result)};
    return answer.with;
}

}  // namespace platform::drivercore
