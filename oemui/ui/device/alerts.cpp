#include "device/alerts.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "device/bidi_session.h"
#include "device/colour_utility.h"
#include "launch.h"
#include "registry_value.h"
#include "text.h"

namespace {
constexpr int kPaperTypeDiffers = 5925, kPaperTooLarge = 5927, kNoStatus = 6006;
constexpr int kPapersOutdated = 6121, kCareNotRunning = 6122;

// --- answers as numbers, rows of bits and texts

bool isBlock(const DeviceAnswer& answer) {
    return answer.type == 4 || answer.type == 8;
}

/// Blocks have their highest byte first, and count only as 1, 2 or 4 bytes; others are 0.
std::uint32_t valueOf(const DeviceAnswer& answer) {
    const std::size_t size = answer.bytes.size();
    std::uint32_t value = 0;
    if (!isBlock(answer)) {
        std::memcpy(&value, answer.bytes.data(), std::min(size, sizeof value));
    } else if (size == 1 || size == 2 || size == 4) {
        for (const BYTE byte : answer.bytes) value = value << 8 | byte;
    }
    return value;
}

std::u16string asText(const DeviceAnswer& answer) {
    if (!isBlock(answer)) return formatText(u"%u", {valueOf(answer)});
    constexpr std::size_t kShortest = 3;
    const bool isText = textMarkOf(answer.bytes) != TextMark::None || isPrintable(answer.bytes);
    return answer.bytes.size() >= kShortest && isText ? answerText(answer.bytes) : std::u16string();
}

// --- links

std::u16string valueOf(AlertArgument::Value value, const AlertQuery& query) {
    switch (value) {
        case AlertArgument::Value::Utility:
            return colourUtility();
        case AlertArgument::Value::Printer:
            return query.printerName;
        case AlertArgument::Value::Locale:
            return query.locale;
        case AlertArgument::Value::Paper:
            return query.medium;
        case AlertArgument::Value::Nothing:
            break;
    }
    return {};
}

/// Empty when the program isn't installed.
std::u16string commandLine(const std::vector<AlertArgument>& command, const AlertQuery& query) {
    std::u16string line;
    for (const AlertArgument& argument : command) {
        const std::u16string value = valueOf(argument.value, query);
        if (value.empty() && argument.value == AlertArgument::Value::Utility) return {};
        for (const std::u16string& word : {argument.name, value})
            if (!word.empty()) line += (line.empty() ? u"" : u" ") + quoted(word);
    }
    return line;
}

/// A line that leads nowhere is no link.
AlertResult resultOf(AlertSeverity severity, std::vector<int> texts, std::u16string command = {}) {
    if (command.empty() && severity == AlertSeverity::ErrorWithLink) severity = AlertSeverity::Error;
    if (command.empty() && severity == AlertSeverity::WarningWithLink) severity = AlertSeverity::Warning;
    return {severity, std::move(command), std::move(texts)};
}

// --- the device's own alerts

/// Alerts within alerts can ask more than anybody waits for.
constexpr std::size_t kMostQuestions = 400;

class Evaluation {
public:
    Evaluation(const AlertQuery& query, const AskDevice& ask) : query(query), askDevice(ask) {}

    /// Alerts that can be asked for together, each by its identifier.
    using Asked = std::vector<std::pair<const DeviceAlert*, std::u16string>>;
    void evaluate(Asked alerts);
    /// What an alert of that name was answered.
    const DeviceAnswer* answerOf(const std::u16string& name) const {
        const auto found = answers.find(name);
        return found == answers.end() ? nullptr : &found->second;
    }

    std::vector<AlertResult> results;

private:
    void add(std::span<const AlertMessage* const> fitting, int suffix);
    void evaluate(const DeviceAlert& alert, const DeviceAnswer& answer);
    void evaluate(const AlertGroup& group, int number);

    const AlertQuery& query;
    const AskDevice& askDevice;
    std::size_t questions = 0;
    std::map<std::u16string, DeviceAnswer> answers;
};

/// A shared text joins the messages of one answer in one line.
void Evaluation::add(std::span<const AlertMessage* const> fitting, int suffix) {
    if (fitting.empty()) return;
    const auto command = [&](const AlertMessage& message) { return commandLine(message.command, query); };
    if (suffix < 0) {
        for (const AlertMessage* const message : fitting)
            results.push_back(resultOf(message->severity, {message->text}, command(*message)));
        return;
    }
    std::vector<int> texts;
    for (const AlertMessage* const message : fitting) texts.push_back(message->text);
    texts.push_back(suffix);
    results.push_back(resultOf(fitting.back()->severity, std::move(texts), command(*fitting.back())));
}

void Evaluation::evaluate(Asked alerts) {
    alerts.resize(std::min(alerts.size(), kMostQuestions - questions));
    if (alerts.empty()) return;
    questions += alerts.size();
    std::vector<std::u16string> identifiers;
    for (const auto& [alert, identifier] : alerts) identifiers.push_back(identifier);
    const auto found = askDevice(identifiers);
    for (std::size_t i = 0; i < alerts.size(); ++i)
        if (found[i]) evaluate(*alerts[i].first, *found[i]);
}

void Evaluation::evaluate(const DeviceAlert& alert, const DeviceAnswer& answer) {
    answers.emplace(alert.name, answer);
    const std::uint32_t value = valueOf(answer);
    std::vector<const AlertMessage*> fitting;
    if (!isBlock(answer)) {
        const int number = static_cast<int>(value);
        for (const AlertMessage& message : alert.messages)
            if (message.number == number) fitting.push_back(&message);
        add(fitting, -1);
        for (const AlertGroup& group : alert.groups)
            if (group.number == number || group.number == -1) evaluate(group, number);
        return;
    }
    constexpr int kBits = 32;
    const auto isSet = [&](int bit) { return (value >> bit & 1) != 0; };
    for (int bit = 0; bit < kBits; ++bit)
        for (const AlertMessage& message : alert.messages)
            if (isSet(bit) && message.bit == bit) fitting.push_back(&message);
    add(fitting, alert.suffix);
    for (int bit = 0; bit < kBits; ++bit)
        for (const AlertGroup& group : alert.groups)
            if (isSet(bit) && (group.bit == bit || group.bit == -1)) evaluate(group, bit + 1);
}

void Evaluation::evaluate(const AlertGroup& group, int number) {
    Asked asked;
    for (const DeviceAlert& alert : group.alerts) asked.emplace_back(&alert, alert.identifier);
    for (const DeviceAlert& alert : group.numbered)
        asked.emplace_back(&alert, formatText(alert.identifier, {number}));
    for (const DeviceAlert& alert : group.ranges)
        for (int index = alert.low; index <= alert.high && asked.size() < kMostQuestions; ++index)
            asked.emplace_back(&alert, formatText(alert.identifier, {index}));
    evaluate(std::move(asked));
}

/// Whether the paper of the settings is larger than what lies in the printer, as far as the printer tells.
bool isPaperTooLarge(const AlertQuery& query, const DeviceAnswer* width, const DeviceAnswer* length) {
    constexpr double kTenthsOfMillimetre = 254, kUnits = 720;  // both in an inch
    const auto exceeds = [](LONG wanted, const DeviceAnswer& loaded) {
        return valueOf(loaded) != 0 && wanted / kTenthsOfMillimetre > valueOf(loaded) / kUnits;
    };
    return width && length && (exceeds(query.paper.x, *width) || exceeds(query.paper.y, *length));
}

// --- what the maker's programs on this machine say

void addMachineAlerts(AlertQuery& query) {
    const auto care = readRegistryValue(HKEY_LOCAL_MACHINE, u"Software\\Quorvane\\ZV Velbrook", u"Status");
    if (care && !std::u16string_view(u"ACTIVE").starts_with(care->text()))
        query.results.push_back(resultOf(AlertSeverity::Warning, {kCareNotRunning}));
    const std::u16string list = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\" + query.printerName +
                                u"\\PrinterDriverData\\PaperList";
    const auto updated = readRegistryValue(HKEY_LOCAL_MACHINE, list.c_str(), u"IsUpdated");
    if (!updated || updated->number() != DWORD{0}) return;
    using Value = AlertArgument::Value;
    const std::vector<AlertArgument> update = {{u"", Value::Utility},
                                               {u"", Value::Printer},
                                               {u"", Value::Locale},
                                               {u"update_papers", Value::Nothing}};
    query.results.push_back(
        resultOf(AlertSeverity::WarningWithLink, {kPapersOutdated}, commandLine(update, query)));
}
}  // namespace

std::vector<AlertResult> DeviceAlertSet::evaluate(const AlertQuery& query, const AskDevice& ask) const {
    Evaluation evaluation(query, ask);
    Evaluation::Asked asked;
    for (const DeviceAlert& alert : *alerts) asked.emplace_back(&alert, alert.identifier);
    evaluation.evaluate(std::move(asked));
    const DeviceAnswer* const medium = evaluation.answerOf(u"TRAYx-MEDIA-TYPE_LOADED");
    if (medium && !query.medium.empty() && !equalNoCase(asText(*medium), query.medium))
        evaluation.results.push_back(resultOf(AlertSeverity::Error, {kPaperTypeDiffers}));
    if (isPaperTooLarge(query, evaluation.answerOf(u"TRAYx-CUSTOM-MEDIA-WIDTH"),
                        evaluation.answerOf(u"TRAYx-CUSTOM-MEDIA-LENGTH")))
        evaluation.results.push_back(resultOf(AlertSeverity::Error, {kPaperTooLarge}));
    return std::move(evaluation.results);
}

void DeviceAlertSet::evaluate(AlertQuery& query) const {
    constexpr int kFile = 6, kPath = 8;  // port classes without a device
    query.results.clear();
    addMachineAlerts(query);
    if (!alerts || query.portClass == kFile || query.portClass == kPath) return;
    const auto ask = [set = *this,
                      asked = query](SignsOfLife& life) -> std::optional<std::vector<AlertResult>> {
        const ComApartment apartment;
        BidiSession session(asked.printerName, life);
        bool hasAnswered = false;
        auto results = set.evaluate(asked, [&](const std::vector<std::u16string>& identifiers) {
            auto answers = session.ask(identifiers);
            hasAnswered |= std::ranges::any_of(answers, [](const auto& one) { return one.has_value(); });
            return answers;
        });
        return hasAnswered ? std::optional(std::move(results)) : std::nullopt;
    };
    const auto found = answerWithin(ask);
    if (found && *found)
        query.results.insert(query.results.end(), (*found)->begin(), (*found)->end());
    else
        query.results.insert(query.results.begin(), resultOf(AlertSeverity::Error, {kNoStatus}));
}
