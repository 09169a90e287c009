#include "device/device_query.h"

#include <algorithm>

#include "device/bidi_servers.h"
#include "device/bidi_session.h"
#include "device/questions.h"
#include "rules/description/feature_xml.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr DWORD kFirstLanguage = 1;
constexpr WCHAR kMemory[] = u"hrMemorySize";
constexpr WCHAR kMemoryTable[] = u"1.3.6.1.2.1.25.2.2";  // some printers answer only here

using Questions = std::vector<DeviceQuestion>;

bool talksBothWays(const PRINTER_INFO_2W& printer) {
    const auto probe = [name = std::u16string(textAt(printer.pPrinterName)),
                        port = std::u16string(textAt(printer.pPortName))](SignsOfLife&) {
        const ComponentLibrary components;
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

/// While this lives, the printer's console, and with it its texts, is in the language that the driver knows.
class ConsoleLanguage {
public:
    /// Does nothing without an identifier.
    ConsoleLanguage(BidiSession& session, std::u16string identifier)
        : session(session), identifier(std::move(identifier)) {
        const auto answer = this->identifier.empty() ? std::nullopt : session.ask(this->identifier);
        if (answer && !answer->bytes.empty()) language = answer->bytes[0];
        if (language != kFirstLanguage) session.set(this->identifier, kFirstLanguage);
    }
    ~ConsoleLanguage() {
        if (language != kFirstLanguage) session.set(identifier, language);
    }
    ConsoleLanguage(const ConsoleLanguage&) = delete;
    ConsoleLanguage& operator=(const ConsoleLanguage&) = delete;

private:
    BidiSession& session;
    const std::u16string identifier;
    DWORD language = kFirstLanguage;
};

/// Nothing when there is no way to the printer, or it fell silent.
std::optional<BidiSession::Answers> converse(const std::u16string& printer, const Questions& questions,
                                             const std::u16string& language, SignsOfLife& life) {
    const ComponentLibrary components;
    BidiSession session(printer, life);
    if (!session.isOpen()) return {};
    const ConsoleLanguage known(session, language);
    std::vector<std::u16string> identifiers;
    for (const DeviceQuestion& question : questions) identifiers.push_back(question.identifier);
    BidiSession::Answers answers = session.ask(identifiers);
    for (std::size_t at = 0; at < questions.size(); ++at)
        if (!answers[at] && questions[at].name == kMemory) answers[at] = session.ask(kMemoryTable);
    return session.fellSilent() ? std::nullopt : std::optional(std::move(answers));
}

/// Answers take the place of what the cache holds. False when the printer fell silent. The language is the
/// identifier of the console's; empty to leave that alone.
bool exchange(const AnswerCache& cache, const std::u16string& printer, const Questions& questions,
              const std::u16string& language = {}) {
    const auto answers =
        answerWithin([=](SignsOfLife& life) { return converse(printer, questions, language, life); });
    if (!answers || !*answers) return false;
    for (std::size_t at = 0; at < questions.size(); ++at)
        if (const auto& answer = (**answers)[at]) cache.store(questions[at].name, *answer);
    return true;
}

Questions storedQuestions(const AnswerCache& cache) {
    Questions questions = builtInQuestions();
    std::erase_if(questions, [&](const DeviceQuestion& question) { return !cache.stored(question.name); });
    return questions;
}

/// Paper handlers tell first how many options they have.
bool placeHandlerOptions(const AnswerCache& cache, const std::u16string& printer) {
    Questions counts = builtInQuestions();
    std::erase_if(counts,
                  [](const DeviceQuestion& one) { return !one.name.ends_with(u"-NUMBER-OF-OPTIONS"); });
    if (!exchange(cache, printer, counts)) return false;
    for (int handler = 1; handler <= kPaperHandlers; ++handler)
        for (int option = 1; option <= storedOptionCount(cache, handler); ++option)
            cache.put(handlerOption(handler, option), Placeholder::Text);
    return true;
}

bool askOwnQuestions(const AnswerCache& cache, const std::u16string& printer) {
    placeBuiltInQuestions(cache);
    if (!placeHandlerOptions(cache, printer)) return false;
    const Questions questions = storedQuestions(cache);
    const auto language = std::find_if(questions.begin(), questions.end(), [](const DeviceQuestion& one) {
        return one.name == u"prtConsoleLocalization";
    });
    return exchange(cache, printer, questions, language == questions.end() ? u"" : language->identifier);
}

bool askQuestions(const AnswerCache& cache, const std::u16string& printer, const Questions& questions) {
    for (const DeviceQuestion& question : questions) {
        const bool isNumber = question.name == u"prtMediaPathType2";
        if (!cache.put(question.name, isNumber ? Placeholder::Number : Placeholder::Text)) return false;
    }
    return exchange(cache, printer, questions);
}

bool ask(HANDLE printer, const HelperXmlData* description) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information || !talksBothWays(*information)) return false;
    const AnswerCache cache(printer);
    const std::u16string name(textAt(information->pPrinterName));
    const Questions questions = questionsOf(description);
    const bool answered =
        questions.empty() ? askOwnQuestions(cache, name) : askQuestions(cache, name, questions);
    return answered && cache.text(u"MODEL_NAME") && cache.put(kAnswersWait, 1);
}
}  // namespace

bool UpdateDeviceFromBidi(HANDLE printer, const HelperXmlData* description, bool serversReady) {
    if (serversReady) return ask(printer, description);
    const ComponentLibrary components;
    if (!FindBidiServer(printer)) return false;
    const RegisteredServers servers(printer);
    return servers && ask(printer, description);
}

void noteConfiguredBy(HANDLE printer, ConfiguredBy who) {
    AnswerCache(printer).put(u"EACStatus", static_cast<DWORD>(who));
}
