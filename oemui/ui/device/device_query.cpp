#include "device/device_query.h"

#include <algorithm>
#include <future>

#include "device/bidi_servers.h"
#include "device/bidi_session.h"
#include "device/questions.h"
#include "rules/description/feature_xml.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr DWORD kFirstLanguage = 1;
constexpr WCHAR kName[] = u"MODEL_NAME", kMemory[] = u"hrMemorySize";
constexpr WCHAR kMemoryTable[] = u"1.3.6.1.2.1.25.2.2";  // some printers answer only here

using Questions = std::vector<DeviceQuestion>;

bool talksBothWays(const PRINTER_INFO_2W& printer) {
    const auto probe = [name = std::u16string(textAt(printer.pPrinterName)),
                        port = std::u16string(textAt(printer.pPortName))](SignsOfLife&) {
        const ComApartment apartment;
        const Component<IZVBidiPortProbe> one(CLSID_ZVBidiPortProbe, IID_IZVBidiPortProbe);
        int isBidi = 0, kind = 0;
        return one && one->IsBidiPort(name.c_str(), port.c_str(), &isBidi, &kind) == S_OK && isBidi != 0;
    };
    return answerWithin(probe).value_or(false);
}

Questions questionsOf(const HelperXmlData* description) {
    Questions questions;
    if (!description || !description->isLoaded()) return questions;
    for (const XmlNode& element : description->pmlData.all()) {
        DeviceQuestion question;
        if (CZVFeatureXml::readPmlData(element, question.name, question.identifier))
            questions.push_back(std::move(question));
    }
    return questions;
}

/// The language that the printer's console is in, and with it its texts. Without an identifier it is left
/// alone.
struct Console {
    std::u16string identifier;
    DWORD language = kFirstLanguage;
};

/// While this lives, the console is in the language that the driver knows.
class KnownLanguage {
public:
    KnownLanguage(BidiSession& session, const Console& console) : session(session), console(console) {
        if (isOther()) session.set(console.identifier, kFirstLanguage);
    }
    ~KnownLanguage() {
        if (isOther()) session.set(console.identifier, console.language);
    }
    KnownLanguage(const KnownLanguage&) = delete;
    KnownLanguage& operator=(const KnownLanguage&) = delete;

private:
    bool isOther() const { return !console.identifier.empty() && console.language != kFirstLanguage; }

    BidiSession& session;
    const Console& console;
};

/// Each batch may take the printer seconds, so all wait together. Nothing when it fell silent.
std::optional<BidiSession::Answers> askTogether(const std::u16string& printer,
                                                std::span<const std::u16string> identifiers,
                                                SignsOfLife& life) {
    using Batch = std::optional<BidiSession::Answers>;
    std::vector<std::future<Batch>> batches;
    while (!identifiers.empty()) {
        const auto batch = identifiers.first(std::min(BidiSession::kMostAtOnce, identifiers.size()));
        identifiers = identifiers.subspan(batch.size());
        batches.push_back(std::async(std::launch::async, [&printer, &life, batch]() -> Batch {
            const ComApartment apartment;
            BidiSession session(printer, life);
            auto answers = session.ask(batch);
            return session.fellSilent() ? std::nullopt : std::optional(std::move(answers));
        }));
    }
    Batch all(std::in_place);
    for (auto& one : batches) {
        const Batch answers = one.get();
        if (answers && all)
            all->insert(all->end(), answers->begin(), answers->end());
        else
            all.reset();
    }
    return all;
}

/// Nothing when there is no way to the printer, or it fell silent.
std::optional<BidiSession::Answers> converse(const std::u16string& printer, const Questions& questions,
                                             const Console& console, SignsOfLife& life) {
    const ComApartment apartment;
    BidiSession session(printer, life);
    if (!session.isOpen()) return {};
    const KnownLanguage known(session, console);
    std::vector<std::u16string> identifiers;
    for (const DeviceQuestion& question : questions) identifiers.push_back(question.identifier);
    auto answers = askTogether(printer, identifiers, life);
    if (!answers) return {};
    for (std::size_t at = 0; at < questions.size(); ++at)
        if (!(*answers)[at] && questions[at].name == kMemory) (*answers)[at] = session.ask(kMemoryTable);
    return session.fellSilent() ? std::nullopt : std::move(answers);
}

/// Answers take the place of what the cache holds. Nothing when the printer fell silent.
std::optional<BidiSession::Answers> exchange(const AnswerCache& cache, const std::u16string& printer,
                                             const Questions& questions, const Console& console = {}) {
    const auto answers =
        answerWithin([=](SignsOfLife& life) { return converse(printer, questions, console, life); });
    if (!answers || !*answers) return {};
    for (std::size_t at = 0; at < questions.size(); ++at)
        if (const auto& answer = (**answers)[at]) cache.store(questions[at].name, *answer);
    return std::move(*answers);
}

Questions storedQuestions(const AnswerCache& cache) {
    Questions questions = builtInQuestions();
    std::erase_if(questions, [&](const DeviceQuestion& question) { return !cache.stored(question.name); });
    return questions;
}

/// First come the questions on which others depend: paper handlers tell how many options they have, and the
/// console in which language it speaks.
std::optional<Console> askFirst(const AnswerCache& cache, const std::u16string& printer) {
    Questions first = builtInQuestions();
    const auto console = std::find_if(first.begin(), first.end(), [](const DeviceQuestion& one) {
        return one.name == u"prtConsoleLocalization";
    });
    const DeviceQuestion language = *console;
    std::erase_if(first,
                  [](const DeviceQuestion& one) { return !one.name.ends_with(u"-NUMBER-OF-OPTIONS"); });
    first.push_back(language);
    const auto answers = exchange(cache, printer, first);
    if (!answers) return {};
    for (int handler = 1; handler <= kPaperHandlers; ++handler)
        for (int option = 1; option <= storedOptionCount(cache, handler); ++option)
            cache.put(handlerOption(handler, option), Placeholder::Text);
    const auto& spoken = answers->back();
    return Console{language.identifier,
                   spoken && !spoken->bytes.empty() ? DWORD{spoken->bytes[0]} : kFirstLanguage};
}

bool askOwnQuestions(const AnswerCache& cache, const std::u16string& printer) {
    placeBuiltInQuestions(cache);
    const auto console = askFirst(cache, printer);
    return console && exchange(cache, printer, storedQuestions(cache), *console) && cache.text(kName);
}

bool askQuestions(const AnswerCache& cache, const std::u16string& printer, const Questions& questions) {
    for (const DeviceQuestion& question : questions) {
        const bool isNumber = question.name == u"prtMediaPathType2";
        if (!cache.put(question.name, isNumber ? Placeholder::Number : Placeholder::Text)) return false;
    }
    const auto answers = exchange(cache, printer, questions);
    // The name tells that the printer itself is there. Where nobody asks for it, any answer does.
    if (std::ranges::count(questions, kName, &DeviceQuestion::name) > 0) return answers && cache.text(kName);
    return answers && std::ranges::any_of(*answers, [](const auto& answer) { return answer.has_value(); });
}

bool ask(HANDLE printer, const HelperXmlData* description) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information || !talksBothWays(*information)) return false;
    const AnswerCache cache(printer);
    const std::u16string name(textAt(information->pPrinterName));
    const Questions questions = questionsOf(description);
    const bool answered =
        questions.empty() ? askOwnQuestions(cache, name) : askQuestions(cache, name, questions);
    return answered && cache.put(kAnswersWait, 1);
}
}  // namespace

bool UpdateDeviceFromBidi(HANDLE printer, const HelperXmlData* description, bool serversReady) {
    if (serversReady) return ask(printer, description);
    const ComApartment apartment;
    if (!FindBidiServer(printer)) return false;
    const RegisteredServers servers(printer);
    return servers && ask(printer, description);
}

void noteConfiguredBy(HANDLE printer, ConfiguredBy who) {
    AnswerCache(printer).put(u"EACStatus", static_cast<DWORD>(who));
}
