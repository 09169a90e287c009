// Documents that begin to print: which events are wanted, and the dialogs that they bring.
#include "draw/device.h"
#include "escape_blocks.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "tests/oemui/ui/entry/plugin.h"

using namespace frame_tests;
using testing::ElementsAre;

namespace {
// Holds one line per opened dialog, in order of opening. SetUp empties it, while settingsKey keeps
// its value until the next storage dialog.
std::vector<std::u16string> dialogs;
std::u16string settingsKey;

// Reaches the plug-in as a bare pointer under an exported name, so nothing checks that parameters
// and calling convention agree with the caller's. The same holds for showDuplex.
void showStorage(JobStorageBlock block) {
    dialogs.push_back(std::u16string(u"stored ") + block.jobName + u" of " + block.userName + u" at " +
                      block.texts[0]);
    settingsKey = block.settingsKey;
}
void showDuplex(ManualDuplexBlock block, BOOL, HMODULE) {
    dialogs.push_back(std::u16string(u"turn, texts in ") + block.textLibrary);
}

/// The rendering side's answer to the one question.
struct Rendering : platform::draw::Device {
    QPaintDevice* canvas() override { return nullptr; }
    int capability(int) const override { return 0; }
    int escape(int code, std::span<const std::byte>, std::span<std::byte> out) override {
        // Only a request with room for exactly one record is answered. Everything else gets 0, and
        // the copy can't run past the caller's buffer.
        if (code != escape::kJobRecord || out.size() != sizeof record) return 0;
        std::memcpy(out.data(), &record, sizeof record);
        return 1;
    }
    // Starts as all zeros, which asks for no dialog; tests switch on what they need.
    JobRecord record{};
};

class Documents : public Plugin {
protected:
    void SetUp() override {
        Plugin::SetUp();
        dialogs.clear();
        platform::addModule(u"doravik.dll", {{kJobStorageDialog, reinterpret_cast<void*>(showStorage)},
                                             {kManualDuplexDialog, reinterpret_cast<void*>(showDuplex)}});
        // The context and the fixture share one Rendering, so a record changed after SetUp is what
        // the next start() reads.
        context = platform::draw::createContext(rendering);
    }
    void TearDown() override {
        DeleteDC(context);
        Plugin::TearDown();
    }
    HRESULT start(ULONG inBytes = sizeof job) {
        // Destroyed in reverse order: the plug-in object is released before its library is freed.
        const LoadedPlugin library;
        const Reference plugin(library.create());
        INT result = -5;
        return plugin->DocumentEvent(printer, context, DOCUMENTEVENT_STARTDOCPOST, inBytes, &job, 0, nullptr,
                                     &result);
    }

    std::shared_ptr<Rendering> rendering = std::make_shared<Rendering>();
    HDC context = nullptr;
    DWORD job = 0;
};

TEST_F(Documents, WantedEventsFillTheRoomThereIs) {
    const LoadedPlugin library;
    const Reference plugin(library.create());
    // Four header fields come before the events: size in bytes, places offered, events needed,
    // events returned.
    DWORD buffer[4 + 8] = {sizeof buffer, 8};
    INT result = 0;
    const auto ask = [&](ULONG bytes) {
        return plugin->DocumentEvent(printer, nullptr, DOCUMENTEVENT_QUERYFILTER, 0, nullptr, bytes, buffer,
                                     &result);
    };
    EXPECT_EQ(ask(sizeof buffer), S_OK);
    EXPECT_EQ(result, DOCUMENTEVENT_SUCCESS);
    EXPECT_THAT(buffer, ElementsAre(sizeof buffer, 8, 8, 8, 13, 5, 1, 2, 3, 4, 6, 7));

    // Marks everything behind the two input fields. With two places offered, 8 are still reported
    // as needed but 2 as returned, and the remaining 99s show that nothing was written past them.
    std::fill(std::begin(buffer) + 2, std::end(buffer), 99);
    buffer[1] = 2;
    EXPECT_EQ(ask(sizeof buffer), S_OK);
    EXPECT_THAT(buffer, ElementsAre(sizeof buffer, 2, 8, 2, 13, 5, 99, 99, 99, 99, 99, 99));

    // A printer that is being set up takes no part.
    DWORD installing = 1;
    // A 1 here means that setup is still going on; a ready printer holds 0. The call itself still
    // succeeds, and only the untouched result tells the difference.
    SetPrinterDataW(printer, const_cast<WCHAR*>(u"InstallationComplete"), REG_DWORD,
                    reinterpret_cast<BYTE*>(&installing), sizeof installing);
    result = 0;
    EXPECT_EQ(ask(sizeof buffer), S_OK);
    EXPECT_EQ(result, 0);
}

TEST_F(Documents, RenderingSideDecidesWhichDialogsOpen) {
    EXPECT_EQ(start(), S_OK);
    EXPECT_TRUE(dialogs.empty());

    // copy() writes no terminator; the zeroed record supplies it.
    std::u16string(u"ann").copy(rendering->record.userName, 16);
    std::u16string(u"Plan").copy(rendering->record.jobName, 16);
    rendering->record.showJobStorage = rendering->record.useJobName = 1;
    // The storage dialog opens even so, with the name from the record: this call yields the first
    // of the two entries expected below.
    EXPECT_EQ(start(2), S_OK);  // too short to hold a job
    rendering->record.showJobStorage = 0;
    rendering->record.manualDuplex.show = 1;
    EXPECT_EQ(start(), S_OK);
    EXPECT_THAT(dialogs, ElementsAre(u"stored Plan of ann at Test printer", u"turn, texts in tamsel.DLL"));
}

TEST_F(Documents, WhoHasSeenEnoughOfStoredJobsIsSpared) {
    ASSERT_TRUE(createRestrictedUserGuid(name.c_str()));
    rendering->record.showJobStorage = 1;
    // Has to come before the write below, because the dialog opened here is what fills
    // settingsKey.
    EXPECT_EQ(start(), S_OK);
    const BYTE again = 0;  // as the dialog notes it
    EXPECT_TRUE(writeMakerUserValue(settingsKey.c_str(), u"ShowJobStorageDlg", &again, sizeof again));
    // The record still asks for the dialog, but the stored 0 holds it back and the count stays at
    // one.
    EXPECT_EQ(start(), S_OK);
    EXPECT_EQ(dialogs.size(), 1u);
}

TEST_F(Documents, StoredJobsAreNamedAfterTheDocumentAsFarAsThePrinterCan) {
    DOC_INFO_1W document{const_cast<LPWSTR>(u"Bericht \"Süd\" für alle Filialen"), nullptr,
                         const_cast<LPWSTR>(u"RAW")};
    job = StartDocPrinterW(printer, 1, reinterpret_cast<BYTE*>(&document));
    ASSERT_NE(job, 0u);
    rendering->record.showJobStorage = 1;
    EXPECT_EQ(start(), S_OK);
    EndDocPrinter(printer);
    // Quotation marks and ü each become ~, and the name ends after 16 characters: "Bericht " is 8,
    // "~S~d~ " brings it to 14, "f~" to 16. The record names no user here, yet one is shown.
    EXPECT_THAT(dialogs, ElementsAre(u"stored Bericht ~S~d~ f~ of Operator at Test printer"));
}
}  // namespace
