/*
 * Keeps the name of a sheet's settings in step with what the settings are. A choice runs through
 * applySet(), then rename() writes the two names, and noteChoice() takes the snapshot that
 * isChanged() measures later edits against. Without a snapshot the settings count as changed.
 * load() has to come first, since the lookups search the lists that it fills. storeName() finally
 * copies names and row places into the stored settings, where isAsStored() can test them against a
 * sheet that is opened later.
 */
#include "shortcuts/shortcuts.h"

#include <algorithm>

#include "exchange/locks.h"
#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/colour/colour_matching.h"
#include "rules/document_options.h"
#include "rules/earlier_choices.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/page_papers.h"
#include "shortcuts/row_choices.h"
#include "shortcuts/sheet_sets.h"

namespace {
constexpr int kCustomSettings = 4265;

/// That a printer's first settings are known by.
constexpr std::u16string_view kTellingRows[] = {u"PaperSize", u"PrintQuality", u"MediaType", u"Orientation",
                                                u"Duplex"};
}  // namespace

// What people added is matched by place and by name, so a kept row is ignored once the type has
// another feature at that place. With five rows in the type and three kept ones, only the first
// three are compared.
std::vector<DocFeature> Shortcut::rows() const {
    std::vector<DocFeature> rows = type->rows;
    for (std::size_t place = 0; own && place < std::min(rows.size(), own->rows.size()); ++place)
        if (equalNoCase(own->rows[place].feature, rows[place].name))
            for (const auto& option : own->rows[place].options)
                rows[place].options.push_back({option.keyword});
    return rows;
}

// The order matters: findOwn() checks against both types and sets, compareWithStored() needs all
// three lists, and storeName() asks isChanged(), which needs the snapshot.
void Shortcuts::load() {
    documentTypes = sheet.description ? ::documentTypes(*sheet.description) : std::vector<DocumentType>();
    sets.load();
    findOwn();
    compareWithStored();
    if (isBeingSetUp(sheet.core->hPrinter)) storeName();
}

const DocumentType* Shortcuts::typeNamed(std::u16string_view name) const {
    // The description is dereferenced only inside the test, which never runs without types; load()
    // leaves the list empty when there is no description.
    const auto found = std::ranges::find_if(
        documentTypes, [&](const DocumentType& type) { return isNamed(*sheet.description, type, name); });
    return found == documentTypes.end() ? nullptr : &*found;
}

const OwnShortcut* Shortcuts::ownNamed(std::u16string_view name) const {
    const auto found = std::ranges::find_if(
        ownShortcuts, [&](const OwnShortcut& each) { return equalNoCase(each.name, name); });
    return found == ownShortcuts.end() ? nullptr : &*found;
}

/// Their settings are sets of the same names. Where there is none, or a new driver has a type of that name by
/// now, what people kept has gone.
void Shortcuts::findOwn() {
    // The list is replaced as a whole, so a Shortcut::own or a result of ownNamed() from before
    // must not be used after this.
    ownShortcuts = readOwnShortcuts(sets.userStore());
    std::erase_if(ownShortcuts,
                  [&](const OwnShortcut& own) { return typeNamed(own.name) || !sets.find(own.name); });
}

/// Where people save shortcuts, a type's own set may say more than its rows.
const KeptSet* Shortcuts::setOf(const DocumentType& type) const {
    return hasSimplifiedShortcuts(sheet) ? sets.find(type.name) : nullptr;
}

std::vector<Shortcut> Shortcuts::list() const {
    const auto isHidden = [](const KeptSet* set) { return set && set->isHidden; };
    std::vector<Shortcut> all;
    for (const DocumentType& type : documentTypes) {
        // Hiding a type doesn't hide what was made from it. If X and then Y were saved from type
        // A, the list reads A, Y, X, and without A just Y, X.
        if (!isHidden(setOf(type))) all.push_back({type.name, &type});
        // The latest comes first.
        for (auto own = ownShortcuts.rbegin(); own != ownShortcuts.rend(); ++own)
            if (typeNamed(own->base) == &type && !isHidden(sets.find(own->name)))
                all.push_back({own->name, &type, &*own});
    }
    return all;
}

// The type's text is asked before the name, then the base of an own shortcut of that name. When
// all of these fail, the first type stands in, so a result is no proof that the settings were made
// from it.
const DocumentType* Shortcuts::chosenType() const {
    for (const auto name :
         {textIn(sheet.workingSettings.shortcutText), textIn(sheet.workingSettings.shortcutName)})
        if (const DocumentType* const type = typeNamed(name)) return type;
    const OwnShortcut* const own = ownNamed(textIn(sheet.workingSettings.shortcutName));
    const DocumentType* const base = own ? typeNamed(own->base) : nullptr;
    return base ? base : documentTypes.empty() ? nullptr : &documentTypes.front();
}

const KeptSet* Shortcuts::chosenSet() const {
    const std::u16string_view name = textIn(sheet.workingSettings.shortcutName);
    const DocumentType* const type = typeNamed(textIn(sheet.workingSettings.shortcutText));
    // A type can have a kept set of its own name, which the search below would find. Both names
    // meaning the same type therefore has to be ruled out first.
    if (type && type == typeNamed(name)) return nullptr;
    // A default name is answered by the first set, so the default set must stay at the front of
    // the list.
    return sets.isDefaultName(name) ? &sets.all().front() : sets.find(name);
}

const DocumentType* Shortcuts::shownType() const {
    const std::u16string_view type = textIn(sheet.workingSettings.shortcutText);
    // An empty text still passes and leaves the answer to chosenType(); a text that is there but
    // names no type, like that for custom settings, gives null.
    return isChanged() || !(type.empty() || typeNamed(type)) ? nullptr : chosenType();
}

// --- the choice

void Shortcuts::rename(std::u16string_view type, std::u16string_view name) {
    copyText(sheet.workingSettings.shortcutText, type);
    copyText(sheet.workingSettings.shortcutName, name);
}

void Shortcuts::choose(const DocumentType& type) {
    const KeptSet* const own = setOf(type);
    // The whole set goes first and the rows after it, so that the type's rows win where both speak
    // of the same feature.
    applySet(sheet, own ? own->set : sets.defaults());
    locked.clear();
    for (const DocFeature& row : type.rows)
        if (!chooseSelected(sheet, row)) locked += lineOf(sheet, row);
    rename(type.name, type.name);
}

void Shortcuts::apply(const QuickSet& set) {
    applySet(sheet, set);
    locked.clear();
    // The line tells the option that the item keeps, not the one that the set asked for.
    for (const OPTITEM* const item : lockedAgainst(sheet, set))
        if (const OPTPARAM* const option = optionAt(*item, item->Sel))
            locked += lineOf(*item, textAt(nameOf(*option)));
}

void Shortcuts::choose(const Shortcut& shortcut) {
    // An own shortcut whose set can't be found falls back to its type, and then takes the type's
    // name as well.
    const KeptSet* const set = shortcut.own ? sets.find(shortcut.name) : nullptr;
    if (!set) return choose(*shortcut.type);
    apply(set->set);
    rename(shortcut.type->name, shortcut.name);
}

void Shortcuts::choose(const QuickSet& set) {
    apply(set);
    rename(sheet.text(kCustomSettings), set.name);
}

// --- keeping the settings

void Shortcuts::readAgain() {
    const auto stored = [&] {
        const KeptSet* const set = chosenSet();
        return set ? storedForm(set->set) : std::vector<BYTE>();
    };
    // Bytes are compared rather than pointers, because read() may replace what a pointer led to.
    // No set gives an empty vector, so one that vanished counts as a difference too.
    const std::vector<BYTE> before = stored();
    sets.read();
    findOwn();
    // When the set is the same, the old snapshot stays, and edits made since still count as
    // changes.
    if (stored() != before) compareWithStored();  // somebody saved other settings there
}

bool Shortcuts::isKnown(std::u16string_view name) const {
    return ownNamed(name) || sets.find(name);
}

bool Shortcuts::hasRoomFor(std::u16string_view name) const {
    // Two limits apply. A name that has a set but no own shortcut passes the second test at once,
    // yet still needs room in the list that types and own shortcuts share.
    const bool canList = ownNamed(name) || documentTypes.size() + ownShortcuts.size() < kMostQuickSets;
    return canList && (sets.find(name) || sets.all().size() < kMostQuickSets);
}

bool Shortcuts::canReplace(std::u16string_view name) const {
    const KeptSet* const set = sets.find(name);
    return !typeNamed(name) && !(set && set->isProtected);
}

bool Shortcuts::saveSet(const std::u16string& name) {
    // Neither pages that are printed on one side nor those of booklets are made to fit both.
    if (sheet.workingSettings.booklet || !hasBothSides(sheet))
        sheet.options().select(Feature::AutoDuplexScaling, 0);
    // This and the scaling above alter the sheet itself, so they must come before setOfSheet()
    // reads it.
    storeColourMatching(sheet);
    if (!sets.save(setOfSheet(sheet, name))) return false;
    // Names and snapshot follow only after the set is written; a failed save leaves the settings
    // called what they were.
    rename(sheet.text(kCustomSettings), name);
    noteChoice();
    return true;
}

bool Shortcuts::save(const std::u16string& name) {
    // Needs at least one document type, as chosenType() is null without any.
    const DocumentType& type = *chosenType();
    // Has no name because only rows() is asked of it: the type's options and those that the
    // previous own shortcut added.
    const Shortcut before{{}, &type, ownNamed(textIn(sheet.workingSettings.shortcutName))};
    OwnShortcut own{name, type.name, type.ownPicture};
    for (const DocFeature& row : before.rows()) {
        OwnShortcut::Row kept{row.name, static_cast<int>(controlOf(sheet, row))};
        // One row is kept in each round, so the count so far is also the place of this row.
        const std::size_t place = own.rows.size();
        // Only an own shortcut can make a row longer than the type's. If the type has four options
        // and the row six, before.own exists and its two extra ones are carried over.
        const bool hasMore = row.options.size() > type.rows[place].options.size();
        if (hasMore) kept.options = before.own->rows[place].options;
        const auto isOffered = [&](const RowEntry& entry) {
            return std::ranges::find(row.options, entry.option, &DocOption::name) != row.options.end();
        };
        // An entry beside the offered options is kept with its name, so that rows() can offer it
        // again once another option is chosen.
        if (controlOf(sheet, row) == RowControl::List)
            for (const RowEntry& entry : entriesOf(sheet, row))
                if (!isOffered(entry)) kept.options.push_back({entry.option, entry.name});
        own.rows.push_back(std::move(kept));
    }
    // Has to be asked before saveSet(), after which the name would be found in any case.
    const bool isNew = !sets.find(name);
    if (!saveSet(name)) return false;
    if (!writeOwnShortcut(sets.userStore(), own)) {
        // Only a set that this call created is taken back; one that was there before must not
        // vanish because its shortcut couldn't be written.
        if (isNew) sets.remove(name);
        return false;
    }
    // saveSet() has just named the settings as a plain quick set, so the type is put back into
    // shortcutText.
    rename(type.name, name);
    findOwn();
    return true;
}

bool Shortcuts::remove(const std::u16string& name) {
    // Settings that can't be deleted keep their place in the list, else nobody could reach them again.
    if (sets.find(name) && !sets.remove(name)) return false;
    if (ownNamed(name) && !removeOwnShortcut(sets.userStore(), name)) return false;
    findOwn();
    return true;
}

// --- is it still that?

Shortcuts::Chosen Shortcuts::now() const {
    Chosen all{sheet.workingSettings, {}};
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i)
        all.choices.push_back(choiceOf(sheet.core->pDrvOptItems[i]));
    return all;
}

void Shortcuts::noteChoice(HWND page) {
    chosen = now();
    // The lines are emptied even without a page, so they can't turn up after a later choice.
    const std::u16string lines = std::exchange(locked, {});
    if (page && !lines.empty()) tellLocked(sheet, page, lines);
}

void Shortcuts::keepAs(const DocumentType& type) {
    // Settings that are unchanged keep their name, which may be that of an own shortcut, and only
    // the snapshot is renewed.
    if (isChanged()) rename(type.name, type.name);
    noteChoice();
}

/// What the settings are called by may have been deleted since, or be hidden by a lock.
bool Shortcuts::isOffered() const {
    if (const KeptSet* const set = chosenSet()) return !set->isHidden;
    const std::u16string_view name = textIn(sheet.workingSettings.shortcutName);
    const DocumentType* const type = typeNamed(name);
    const KeptSet* const set = type ? setOf(*type) : nullptr;
    // With neither set nor type, only an empty name passes. A name whose set was deleted fails
    // here, and isChanged() then reports a change though no option moved.
    return type ? !(set && set->isHidden) : name.empty();
}

bool Shortcuts::isChanged() const {
    if (!chosen || !isOffered() || !haveSameChoices(sheet, chosen->settings, sheet.workingSettings))
        return true;
    // Marks are compared by place, so the snapshot holds only for the same tree with its items in
    // the same order.
    for (std::size_t i = 0; i < chosen->choices.size(); ++i) {
        const OPTITEM& item = sheet.core->pDrvOptItems[i];
        if (choiceOf(item) == chosen->choices[i]) continue;
        const auto feature = keywordOf(item);
        // Copies and collating count by their item; others only when their feature is a choice,
        // since much merely follows from another setting.
        if (item.DMPubID == DMPUB_COPIES_COLLATE || (feature && isChoice(sheet, *feature))) return true;
    }
    return false;
}

/// A program may have changed the settings since.
bool Shortcuts::isAsStored() const {
    const PrivateDevmode& settings = sheet.workingSettings;
    if (const KeptSet* const set = chosenSet()) return hasSet(sheet, set->set);
    if (settings.changedFromShortcut || documentTypes.empty()) return false;
    const bool isKnown = typeNamed(textIn(settings.shortcutText)) != nullptr;
    const std::vector<DocFeature>& rows = chosenType()->rows;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const auto is = [&](std::u16string_view name) { return equalNoCase(rows[i].name, name); };
        // When no type is named, these are the printer's first settings perhaps, and just the
        // telling rows are held against the places that the type itself gives.
        if (!isKnown && std::ranges::none_of(kTellingRows, is)) continue;
        // For a named type the places are those that storeName() wrote. If shortcutRows[2] is 1
        // and the third row now stands at 3, the settings are no longer as stored.
        if (currentPlace(sheet, rows[i]) != (isKnown ? settings.shortcutRows[i] : rows[i].current))
            return false;
    }
    return true;
}

void Shortcuts::compareWithStored() {
    chosen = isAsStored() ? std::optional(now()) : std::nullopt;
}

// --- for the rules

std::optional<std::u16string> Shortcuts::option(std::u16string_view feature) const {
    return sets.isLoaded() ? optionNow(sheet, sets.defaults(), feature) : std::nullopt;
}

void Shortcuts::storeName() {
    if (!sets.isLoaded()) return;
    PrivateDevmode &settings = sheet.workingSettings, &stored = *sheet.storedSettings();
    // Asked before any name is written, because the answer depends on shortcutText and
    // shortcutName.
    const DocumentType* const type = shownType();
    settings.changedFromShortcut = isChanged();
    const bool isNamed = !settings.changedFromShortcut && *settings.shortcutName;
    // Settings that changed or have no name still get the default set's name if they equal it.
    if (!isNamed && hasSet(sheet, sets.defaults())) copyText(settings.shortcutName, sets.defaults().name);
    if (type) {
        copyText(settings.shortcutText, type->name);
        for (std::size_t i = 0; i < type->rows.size(); ++i)
            settings.shortcutRows[i] = currentPlace(sheet, type->rows[i]);
    } else if (!BIsPlotvanePrinter(sheet)) {
        // Where BIsPlotvanePrinter() holds, the former text stays instead.
        copyText(settings.shortcutText, sheet.text(kCustomSettings));
    }
    // Only names, row places and the mark go over; the options in the stored settings are left
    // alone, so hasChangedSettings() can still see them differ.
    copyText(stored.shortcutText, textIn(settings.shortcutText));
    copyText(stored.shortcutName, textIn(settings.shortcutName));
    std::ranges::copy(settings.shortcutRows, stored.shortcutRows);
    stored.changedFromShortcut = settings.changedFromShortcut;
}

void Shortcuts::findChosen() {
    // A choice that still holds keeps its snapshot. Otherwise the settings get another chance to
    // match what is stored under their names.
    if (sets.isLoaded() && isChanged()) compareWithStored();
}

// --- for the pages

bool hasChangedSettings(const CZVUiContext& sheet) {
    const PrivateDevmode* const stored = sheet.storedSettings();
    // With nothing stored there is nothing to differ from.
    if (!stored) return false;
    const PrivateDevmode& settings = sheet.workingSettings;
    // A type is known by its own name or by that of the settings that the printer started with.
    const auto nameIn = [&](const PrivateDevmode& each) {
        const std::u16string_view name = textIn(each.shortcutName);
        // Under a default name the type decides, so a type counts as the same whether it goes by
        // that name or by its own.
        return sheet.shortcuts->isDefaultName(name) ? textIn(each.shortcutText) : name;
    };
    if (nameIn(settings) != nameIn(*stored) ||
        textIn(settings.shortcutText) != textIn(stored->shortcutText) ||
        !haveSameChoices(sheet, settings, *stored))
        return true;
    // Where parts of a document have paper of their own, these tell of the part that is shown.
    const auto tellsOfPart = [&](const OPTITEM& item) {
        return item.DMPubID == DMPUB_DEFSOURCE || item.DMPubID == DMPUB_MEDIATYPE ||
               isFeature(&item, Feature::Covers);
    };
    const bool hasParts = havePagesOwnPaper(sheet);
    // With such parts, paper source, media type and covers may differ merely because another part
    // is shown, so they are passed over.
    return std::ranges::any_of(
        std::span(sheet.core->pDrvOptItems, sheet.core->cDrvOptItems),
        [&](const OPTITEM& item) { return hasChanged(sheet, item) && !(hasParts && tellsOfPart(item)); });
}
