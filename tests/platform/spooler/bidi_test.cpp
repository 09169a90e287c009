#include <bidispl.h>

#include <fstream>

#include "standins/device/device_file.h"
#include "support.h"
#include "testing/system.h"

using namespace spooler_tests;

namespace {

class Bidi : public Spooler {
protected:
    void SetUp() override {
        Spooler::SetUp();
        CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
        spooler = create<IBidiSpl>(CLSID_BidiSpl, IID_IBidiSpl);
        request = create<IBidiRequest>(CLSID_BidiRequest, IID_IBidiRequest);
    }
    void TearDown() override {
        request->Release();
        spooler->Release();
        CoUninitialize();
        Spooler::TearDown();
    }
    template <class Interface>
    static Interface* create(REFCLSID classId, REFIID id) {
        void* object = nullptr;
        EXPECT_EQ(CoCreateInstance(classId, nullptr, CLSCTX_INPROC_SERVER, id, &object), S_OK);
        return static_cast<Interface*>(object);
    }
    static void describe(const char* text) {
        std::filesystem::create_directories(platform::deviceFile(kPrinter).parent_path());
        std::ofstream(platform::deviceFile(kPrinter)) << text;
    }
    /// -1 without an answer.
    int ask(const char16_t* schema) {
        DWORD count = 0, type = 0;
        request->SetSchema(schema);
        if (FAILED(spooler->SendRecv(u"Get", request)) || FAILED(request->GetEnumCount(&count)) || count == 0)
            return -1;
        LPWSTR name = nullptr;
        BYTE* data = nullptr;
        ULONG bytes = 0;
        EXPECT_EQ(request->GetOutputData(0, &name, &type, &data, &bytes), S_OK);
        EXPECT_EQ(shown(name), shown(schema));
        EXPECT_EQ(type, BIDI_INT);
        int value = -1;
        std::memcpy(&value, data, std::min<std::size_t>(bytes, sizeof value));
        CoTaskMemFree(name);
        CoTaskMemFree(data);
        return value;
    }
    IBidiSpl* spooler = nullptr;
    IBidiRequest* request = nullptr;
};

TEST_F(Bidi, AsksTheDeviceBehindThePrinter) {
    describe("duplex unit = yes\ncartridges = photo and black\n[tray 2]\ninstalled = no");
    EXPECT_EQ(ask(u"/Printer/PenStatus"), -1) << "nothing is bound yet";
    EXPECT_TRUE(FAILED(spooler->BindDevice(u"Nobody's", BIDI_ACCESS_USER)));
    ASSERT_EQ(spooler->BindDevice(kPrinter, BIDI_ACCESS_USER), S_OK);
    EXPECT_EQ(ask(u"/printer/penstatus"), 9);
    EXPECT_EQ(ask(u"/Printer/Installableoption/Duplexunit"), 1);
    EXPECT_EQ(ask(u"/Printer/InputBin"), 0);
    EXPECT_EQ(ask(u"/Printer/Coffee"), -1);
    describe("model = X");
    EXPECT_EQ(ask(u"/Printer/InputBin"), -1);
    platform::useClock(platform::ClockMode::Instant);
    describe("answers = never\nduplex unit = yes");
    EXPECT_EQ(ask(u"/Printer/Installableoption/Duplexunit"), -1);
}

}  // namespace
