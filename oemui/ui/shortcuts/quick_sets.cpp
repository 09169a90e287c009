/*
 * Keeps the list of a printer's quick sets in step with the pools in which they are stored, one
 * for everybody and one for a user who has his own. load() opens the store, puts the printer's own
 * sets there where that is due, and then reads. The list begins with the default settings, which
 * complete older records and are the measure for what the administrator locked. Saving and
 * removing change the one pool that this user may write, and the list only after the pool took the
 * change.
 */
#include "shortcuts/quick_sets.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"
#include "settings/turn.h"
#include "shortcuts/predefined_sets.h"
#include "shortcuts/sheet_sets.h"
#include "string_table.h"

namespace {
constexpr int kDefaultName = 5997;
constexpr WCHAR kPool[] = u"ZVPresetRoot\\PresetPoolData", kPoolName[] = u"PresetPool:";
constexpr WCHAR kNextNumber[] = u"PresetPoolMaxIndexCount", kPredefined[] = u"PredefinedQuicksetCount";
constexpr WCHAR kUpToDate[] = u"PresetRegUpdated";  // its presence counts

// Holds only a view of the name, whose text has to outlive the search.
auto named(std::u16string_view name) {
    return [name](const KeptSet& each) { return equalNoCase(each.set.name, name); };
}
}  // namespace

PoolStore QuickSets::pool() const {
    return {*store, kPool, kPoolName};
}

void QuickSets::load() {
    // The order counts: isDue() asks the store, renew() and read() compare with the default name,
    // and read() has to find what renew() wrote.
    store.emplace(sheet.core->hPrinter, sheet.core->pPrinterName, sheet.core->pPublicDM);
    defaultName = sheet.text(kDefaultName).substr(0, kLongestSetName);
    if (isDue()) renew();
    read();
}

// The pointer leads into the list and holds until the list changes.
const KeptSet* QuickSets::find(std::u16string_view name) const {
    const auto found = std::ranges::find_if(sets, named(name));
    return found == sets.end() ? nullptr : &*found;
}

bool QuickSets::isDefaultName(std::u16string_view name) const {
    return equalNoCase(name, defaultName) ||
           isTextInAnyLanguage(sheet.texts.get(), kDefaultName, name, equalNoCase);
}

// --- the sets that come with the printer

bool QuickSets::isDue() const {
    // Due while the printer is being set up, or when the mark is missing. For a user with his own
    // store a mark in either place is enough.
    return isBeingSetUp(store->printer()) || !(readPrinterValue(store->printer(), nullptr, kUpToDate) ||
                                               (store->isPerUser() && store->read(nullptr, kUpToDate)));
}

int QuickSets::predefinedCount() const {
    // A missing or unreadable count is 0, and then no set in the pool passes for one of the
    // printer's.
    const auto count = store->isPerUser() ? store->read(kPresetRoot, kPredefined)
                                          : readPrinterValue(store->printer(), kPresetRoot, kPredefined);
    return static_cast<int>(count ? count->number().value_or(0) : 0);
}

/// People's own sets stay, behind the new ones.
void QuickSets::renew() {
    const std::vector<QuickSet> made = predefinedSets(sheet, setOfPrinter(sheet, defaultName));
    std::vector<std::vector<BYTE>> records;
    std::vector<std::u16string> names;
    for (const QuickSet& set : made) {
        records.push_back(storedForm(set));
        names.push_back(set.name);
    }
    // Read before it is overwritten, since it tells the old sets of the printer from people's own.
    // With a count of 5, numbers 0 to 4 are dropped; if 7 sets are made now, the first of people's
    // own moves from 5 to 7.
    const int firstOwn = predefinedCount();
    for (const PoolValue& value : pool().writable()) {
        // Reading serves to get the name and to drop damaged records. What goes back to the pool
        // are the bytes as they were.
        const auto own =
            value.number < firstOwn ? std::nullopt : readStoredForm(value.bytes, made.front().settings);
        const auto isSame = [&](const std::u16string& name) { return equalNoCase(name, own->name); };
        // The test of own comes first, as isSame looks into it.
        if (!own || isDefaultName(own->name) || std::ranges::any_of(names, isSame)) continue;
        records.push_back(value.bytes);
        names.push_back(own->name);  // one that was being moved when a program was killed is there twice
    }
    const auto note = [&](const WCHAR* key, const WCHAR* name, DWORD type, std::size_t number) {
        const auto value = static_cast<DWORD>(number);
        store->write(key, name, type, &value, sizeof value);
    };
    // Where people's own come down, none may be taken for one of the printer's if this is ended before.
    if (made.size() < static_cast<std::size_t>(firstOwn))
        note(kPresetRoot, kPredefined, REG_DWORD, made.size());
    // Without the mark the next load() tries again, so a failure must leave before the notes. For
    // the same reason the mark is written last.
    if (!pool().replace(records)) return;
    note(kPresetRoot, kNextNumber, REG_BINARY, records.size());
    note(kPresetRoot, kPredefined, REG_DWORD, made.size());
    note(nullptr, kUpToDate, REG_DWORD, 1);
}

// --- reading

void QuickSets::read() {
    const std::vector<KeptSet> before = std::exchange(sets, {});
    const auto printers = pool().printers(), users = pool().users();
    // The default settings complete the sets of earlier versions, and come first.
    for (const auto* const values : {&printers, &users})
        for (const PoolValue& value : *values) {
            // Only the first record with the default name gets in, and everybody's pool is
            // searched before the user's. No defaults are known yet, so the working settings fill
            // what a record lacks.
            auto set = sets.empty() ? readStoredForm(value.bytes, sheet.workingSettings) : std::nullopt;
            if (set && isDefaultName(set->name))
                sets.push_back({std::move(*set), value.number, values == &users, true});
        }
    // -1 is no place in a pool: this set was made from the printer and isn't stored.
    if (sets.empty()) sets.push_back({setOfPrinter(sheet, defaultName), -1, false, true});
    // It may have been stored in another language.
    sets.front().set.name = defaultName;
    // A copy, because take() adds to the list, which may move its elements and leave a reference
    // into it dangling.
    const PrivateDevmode rest = defaults().settings;
    take(printers, false, rest);
    take(users, true, rest);
    // What is chosen in the sheet since it opened hides none.
    for (KeptSet& each : sets) {
        // take() has just judged each set by what the sheet holds now. A set that was in the list
        // before gets its earlier answer back; on the first reading there is none, and the new
        // answer stays.
        const auto isSame = [&](const KeptSet& old) {
            return old.number == each.number && old.isUsers == each.isUsers && old.set.name == each.set.name;
        };
        if (const auto old = std::ranges::find_if(before, isSame); old != before.end())
            each.isHidden = old->isHidden;
    }
}

void QuickSets::take(const std::vector<PoolValue>& values, bool areUsers, const PrivateDevmode& rest) {
    const int firstOwn = areUsers ? predefinedCount() : 0;
    for (const PoolValue& value : values) {
        // The default settings and hidden sets count towards the limit. Everybody's sets are taken
        // first, so the user's are the ones left out.
        if (sets.size() == kMostQuickSets) return;
        auto set = readStoredForm(value.bytes, rest);
        if (!set || isDefaultName(set->name)) continue;
        for (const DocumentType& type : types)
            if (isNamed(*sheet.description, type, set->name)) set->name = type.name;
        // In his own pool a user can't touch those below the printer's count; in everybody's pool
        // he can touch none if he has a store of his own.
        const bool isProtected = areUsers ? value.number < firstOwn : store->isPerUser();
        // Of two sets with the same name the later is hidden, so everybody's goes before the
        // user's.
        const bool isHidden = find(set->name) || !isUsable(*set) || !isAllowed(*set);
        sets.push_back({std::move(*set), value.number, areUsers, isProtected, isHidden});
    }
}

/// Whether the printer can do it as it is fitted, and with what is chosen now.
bool QuickSets::isUsable(const QuickSet& set) const {
    constexpr Feature kFitted[] = {Feature::OutputBin,
                                   Feature::Stapling,
                                   Feature::InputBin,
                                   Feature::Punching,
                                   Feature::Folding,
                                   Feature::Front_Cover_from_Feeder_InputBin,
                                   Feature::Back_Cover_from_Feeder_InputBin};
    constexpr int kPhotoTray = 1035;
    const OptionItems options = sheet.options();
    if (pdlOf(sheet) == kPcl3) return true;
    const int storage = set.settings.retentionMode;
    if (hasBothSides(set.settings) && !BIsDuplexUnitInstalled(sheet) && !BIsManualDuplexAvailable(sheet))
        return false;
    // Modes from 3 on need the hard disk as well as job retention. Where the printer has no such
    // option, nothing is held against the set.
    if (storage >= 3 && options.option(Feature::PrinterHardDisk) &&
        !isInstalled(options, Feature::PrinterHardDisk))
        return false;
    if (storage != 0 && exists(options, Feature::JobRetention) &&
        !isInstalled(options, Feature::JobRetention))
        return false;
    // The set names its options by keyword, so each is looked up in the printer's list of now and
    // fails the set if it is marked there. The input bin with the name of text 1035 is let through
    // all the same.
    return std::ranges::none_of(kFitted, [&](Feature feature) {
        const OPTITEM* const item = options.find(feature);
        const std::u16string* const wanted = item ? set.option(options.keywordFor(feature)) : nullptr;
        const auto place = wanted ? options.indexOfKeyword(*wanted, feature) : std::nullopt;
        const OPTPARAM* const option = place ? optionAt(*item, *place) : nullptr;
        return isMarked(option) && !(feature == Feature::InputBin && nameOf(*option) &&
                                     sheet.text(kPhotoTray) == nameOf(*option));
    });
}

/// What the administrator locked is as in the default settings.
bool QuickSets::isAllowed(const QuickSet& set) const {
    // defaults() is the front of the list, so read() has to put the default settings there before
    // take() comes here.
    const PrivateDevmode &settings = set.settings, &usual = defaults().settings;
    const auto binOf = [](const QuickSet& each) {
        const std::u16string* const bin = each.option(u"OutputBin");
        return bin ? *bin : std::u16string();
    };
    const struct {
        const WCHAR* lock;
        bool isSame;
    } kLocks[] = {{u"InputBin", settings.otherPages.source == usual.otherPages.source},
                  {u"MediaType", settings.otherPages.media == usual.otherPages.media},
                  {u"PrintColorAsGray", settings.grayscale == usual.grayscale},
                  {u"Duplex", hasBothSides(settings) == hasBothSides(usual)},
                  {u"OutputBin", binOf(set) == binOf(sets.front().set)}};
    // A lock matters only where the set differs from the default settings; the printer isn't asked
    // about the others.
    return std::ranges::all_of(kLocks, [&](const auto& row) {
        return row.isSame || !BIsSettingLocked(sheet.core->hPrinter, row.lock);
    });
}

// --- writing

bool QuickSets::save(QuickSet set) {
    // Two programs would take the same free number.
    const Turn turn(u"ZVShortcuts", sheet.core->pPrinterName);
    if (!turn) return false;
    set.name.resize(std::min(set.name.size(), kLongestSetName));
    // Only the pool that can be written is searched. A set of that name in the other pool stays,
    // and this one becomes new.
    const auto same = std::ranges::find_if(sets, [&](const KeptSet& each) {
        return each.isUsers == store->isPerUser() && named(set.name)(each);
    });
    const bool isNew = same == sets.end();
    constexpr DWORD kDamaged = 1'000'000;  // nobody saves as many
    // One above all that is known: with a counter of 7 and a set numbered 9 in the pool, the new
    // set gets 10 and the counter becomes 11. The counter alone may be missing or behind.
    DWORD next = 0;
    const auto putBehind = [&](DWORD count) {
        if (count < kDamaged) next = std::max(next, count);
    };
    const auto counted = store->read(kPresetRoot, kNextNumber);
    putBehind(counted ? counted->number().value_or(0) : 0);
    for (const PoolValue& value : pool().writable()) putBehind(static_cast<DWORD>(value.number) + 1);
    const int number = isNew ? static_cast<int>(next++) : same->number;
    // The set goes before the counter. If the program ends in between, the number is still found
    // in the pool the next time.
    if (!pool().write(number, storedForm(set))) return false;
    if (isNew) {
        store->write(kPresetRoot, kNextNumber, REG_BINARY, &next, sizeof next);
        sets.push_back({std::move(set), number, store->isPerUser()});
    } else {
        *same = {std::move(set), number, store->isPerUser()};
    }
    return true;
}

bool QuickSets::remove(std::u16string_view name) {
    const auto found = std::ranges::find_if(sets, named(name));
    // The pool comes last in the test, so nothing is deleted there unless the set is this user's
    // to delete. The counter stays as it is.
    if (found == sets.end() || found->isProtected || found->isUsers != store->isPerUser() ||
        !pool().remove(found->number))
        return false;
    sets.erase(found);
    return true;
}
