/*
 * Keeps retention mode, PIN and the two names of a stored job in step within the working settings.
 * chooseRetention sets the mode and what follows from it; settlePin repairs the PIN flag wherever
 * the mode came from. The name functions work on either name through a StoredName, which joins the
 * text, the flag for a name of one's own and the function that supplies the usual one.
 */
#include "rules/job_storage.h"

#include "job_text.h"
#include "options/feature_tests.h"
#include "settings/stored_jobs.h"

namespace {
constexpr std::size_t kLongestUser = 15;

JobTextEncoding encodingOf(const CZVUiContext& sheet) {
    return jobTextEncoding(sheet.options().option(Feature::PJLEncoding).value_or(std::u16string()));
}

std::u16string usualUser(const CZVUiContext& sheet) {
    constexpr int kSomebody = 174;
    // Cut before the other steps, so that they work on the text that is kept. A missing user name
    // becomes empty and ends as the fallback text.
    std::u16string name = jobUserName().value_or(std::u16string()).substr(0, kLongestUser);
    CharUpperW(name.data());
    sanitizeJobText(name, encodingOf(sheet));
    return name.empty() ? sheet.text(kSomebody) : name;
}

std::u16string usualJob(const CZVUiContext& sheet) {
    constexpr int kAutomatic = 3058;
    std::u16string name = sheet.text(kAutomatic);
    sanitizeJobText(name, encodingOf(sheet));
    // The panel can't show this language.
    const std::size_t readable = name.find_first_not_of(u'~', 1);
    // The search skips the first character, which may be a bracket. "<~~~>" finds only its last
    // character, at 4 of 5, and gives way to the English word; "<Auto>" finds one at 1 and stays.
    return readable == name.npos || readable + 1 >= name.size() ? u"<Automatic>" : name;
}
}  // namespace

const StoredName kStoredUser{&PrivateDevmode::userName, &PrivateDevmode::customUserName, usualUser};
const StoredName kStoredJob{&PrivateDevmode::jobName, &PrivateDevmode::customJobName, usualJob};

// --- what the printer does with a job

Retention retention(const CZVUiContext& sheet) {
    return static_cast<Retention>(sheet.workingSettings.retentionMode);
}

void chooseRetention(CZVUiContext& sheet, Retention mode) {
    PrivateDevmode& settings = sheet.workingSettings;
    settings.retentionMode = static_cast<std::int32_t>(mode);
    // The mode must be stored first, because mustHavePin reads it. A stored job leaves the flag
    // alone, since there the PIN is a person's choice.
    if (mode != Retention::StoredJob) settings.pinRequired = mustHavePin(sheet);
    if (mode != Retention::Off) return;
    settings.pin = 0;
    useUsualName(sheet, kStoredUser);
    useUsualName(sheet, kStoredJob);
}

// --- the PIN

bool knowsPin(const CZVUiContext& sheet) {
    constexpr std::int32_t kWithoutPin = 4;
    return sheet.workingSettings.printerCode != kWithoutPin;
}

bool canHavePin(const CZVUiContext& sheet) {
    const Retention mode = retention(sheet);
    return knowsPin(sheet) && (mode == Retention::PrivateJob || mode == Retention::StoredJob);
}

bool mustHavePin(const CZVUiContext& sheet) {
    return knowsPin(sheet) && retention(sheet) == Retention::PrivateJob &&
           !exists(sheet.options(), Feature::JobAccWoPin);
}

void settlePin(CZVUiContext& sheet) {
    // A private job that needs a PIN gets 1, and a mode that can't have one gets 0. Where it is
    // optional, neither test holds and the flag stays.
    if (mustHavePin(sheet) || !canHavePin(sheet)) sheet.workingSettings.pinRequired = mustHavePin(sheet);
}

// --- names

std::u16string storedName(const CZVUiContext& sheet, const StoredName& name) {
    const PrivateDevmode& settings = sheet.workingSettings;
    return settings.*name.isOwn ? std::u16string(textIn(settings.*name.text)) : name.usual(sheet);
}

void typeName(CZVUiContext& sheet, const StoredName& name, std::u16string_view text) {
    copyText(sheet.workingSettings.*name.text, text);
    // Typing exactly the usual name clears the flag, so storedName works the name out afresh from
    // then on.
    sheet.workingSettings.*name.isOwn = text != name.usual(sheet);
}

void useUsualName(CZVUiContext& sheet, const StoredName& name) {
    typeName(sheet, name, name.usual(sheet));
}

bool cleanName(CZVUiContext& sheet, const StoredName& name) {
    std::u16string text = storedName(sheet, name);
    const bool replaced = sanitizeJobText(text, encodingOf(sheet));
    // An empty name can't stand; the usual one replaces it.
    if (text.empty())
        useUsualName(sheet, name);
    else
        typeName(sheet, name, text);
    return replaced;
}

bool takesAllLetters(const CZVUiContext& sheet) {
    return encodingOf(sheet) == JobTextEncoding::Utf8;
}
