#include "testing/com.h"

#include <gtest/gtest.h>
#include <oleauto.h>
#include <thread>

#include "com/object.h"
#include "kernel/machine.h"

using namespace platform;

namespace {

constexpr CLSID kClass = {0x11112222, 0x3333, 0x4444, {0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB, 0xCC}};

struct Thing final : Counted<IUnknown> {
    bool answersTo(REFIID) const override { return false; }
};

void inThread(void (*work)()) {
    std::thread(work).join();
}

}  // namespace

TEST(Components, ApartmentsAreKeptForEachThread) {
    inThread([] {
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_OK);
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_FALSE);
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), RPC_E_CHANGED_MODE);
        EXPECT_EQ(platform::testing::openApartments(), 2);
        inThread([] {
            IUnknown* object = nullptr;
            EXPECT_EQ(CoCreateInstance(kClass, nullptr, CLSCTX_ALL, IID_IUnknown,
                                       reinterpret_cast<void**>(&object)),
                      CO_E_NOTINITIALIZED);
            EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_OK);
            CoUninitialize();
        });
        for (int call = 0; call < 3; ++call) CoUninitialize();
        EXPECT_EQ(platform::testing::openApartments(), -1);
    });
}

TEST(Components, ClassesCanComeAndGo) {
    inThread([] {
        CoInitialize(nullptr);
        IUnknown* object = nullptr;
        const auto create = [&] {
            return CoCreateInstance(kClass, nullptr, CLSCTX_ALL, IID_IUnknown,
                                    reinterpret_cast<void**>(&object));
        };
        EXPECT_EQ(create(), REGDB_E_CLASSNOTREG);
        platform::testing::registerClass(kClass, [](REFIID id, void** made) {
            auto* const thing = new Thing;
            const HRESULT result = thing->QueryInterface(id, made);
            thing->Release();
            return result;
        });
        ASSERT_EQ(create(), S_OK);
        EXPECT_EQ(object->Release(), 0u);
        useMachineFolder({});
        EXPECT_EQ(create(), REGDB_E_CLASSNOTREG);
        CoUninitialize();
    });
}

TEST(Components, IdentifiersAsText) {
    WCHAR text[39];
    EXPECT_EQ(StringFromGUID2(kClass, text, 38), 0);
    EXPECT_EQ(StringFromGUID2(kClass, text, 39), 39);
    EXPECT_EQ(std::u16string(text), u"{11112222-3333-4444-5566-778899AABBCC}");
    CLSID id;
    EXPECT_EQ(CLSIDFromString(u"{11112222-3333-4444-5566-778899aabbcc}", &id), S_OK);
    EXPECT_EQ(id, kClass);
    EXPECT_EQ(CLSIDFromString(u"{11112222-3333-4444-5566x778899AABBCC}", &id), CO_E_CLASSSTRING);

    GUID first, second, again;
    platform::testing::seedGuids(7);
    CoCreateGuid(&first);
    CoCreateGuid(&second);
    platform::testing::seedGuids(7);
    CoCreateGuid(&again);
    EXPECT_EQ(first, again);
    EXPECT_NE(first, second);
}

TEST(Components, CountedTextsHoldZeros) {
    const BSTR text = SysAllocStringLen(u"a\0b", 3);
    EXPECT_EQ(SysStringLen(text), 3u);
    EXPECT_EQ(text[3], u'\0');
    VARIANT value{.vt = VT_BSTR};
    value.bstrVal = text;
    EXPECT_EQ(VariantClear(&value), S_OK);
    EXPECT_EQ(value.vt, VT_EMPTY);
    EXPECT_EQ(SysAllocString(nullptr), nullptr);
}
