/*
 * Checks the simulated component runtime: apartments counted for each thread, classes registered
 * in the process or through the registry, the life of server libraries, identifiers and counted
 * strings. Tests that need apartments run in threads of their own, so they begin without any and
 * leave none behind for others. Those that register classes start from an empty machine folder,
 * which also forgets earlier registrations.
 */
#include "testing/com.h"

#include <gtest/gtest.h>
#include <oleauto.h>
#include <thread>

#include "com/object.h"
#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;

namespace {

// The same identifier stands in the server library and, as text, in the registry key below; the
// three must agree.
constexpr CLSID kClass = {0x11112222, 0x3333, 0x4444, {0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB, 0xCC}};

struct Thing final : Counted<IUnknown> {
    bool answersTo(REFIID) const override { return false; }
};

HRESULT create(IUnknown*& object) {
    return CoCreateInstance(kClass, nullptr, CLSCTX_ALL, IID_IUnknown, reinterpret_cast<void**>(&object));
}

// Takes a plain function pointer, so the lambdas passed can't capture. Joining at once keeps the
// steps in order.
void inThread(void (*work)()) {
    std::thread(work).join();
}

/// A server that makes its object while all users of components leave.
HRESULT makeWhileAllLeave(REFCLSID, REFIID, void**) {
    // Gives up the caller's only apartment in the middle of its call. The library must stay
    // loaded, since this very code is running from it. The CoInitialize below balances the count
    // for the caller's own CoUninitialize.
    CoUninitialize();
    EXPECT_EQ(moduleUse(u"deserted.dll").references, 1);
    CoInitialize(nullptr);
    return CLASS_E_CLASSNOTAVAILABLE;
}

}  // namespace

TEST(Components, ApartmentsAreKeptForEachThread) {
    inThread([] {
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_OK);
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_FALSE);
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), RPC_E_CHANGED_MODE);
        // S_FALSE counts as an opening that has to be closed, while the refused change of mode
        // doesn't: two, not three.
        EXPECT_EQ(platform::testing::openApartments(), 2);
        inThread([] {
            IUnknown* object = nullptr;
            EXPECT_EQ(create(object), CO_E_NOTINITIALIZED);
            EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_OK);
            CoUninitialize();
        });
        // One call more than there were openings takes the count from 2 to -1, so a surplus shows
        // up.
        for (int call = 0; call < 3; ++call) CoUninitialize();
        EXPECT_EQ(platform::testing::openApartments(), -1);
    });
}

TEST(Components, ClassesCanComeAndGo) {
    useMachineFolder({});
    inThread([] {
        CoInitialize(nullptr);
        IUnknown* object = nullptr;
        EXPECT_EQ(create(object), REGDB_E_CLASSNOTREG);
        platform::testing::registerClass(kClass, [](REFIID id, void** made) {
            auto* const thing = new Thing;
            const HRESULT result = thing->QueryInterface(id, made);
            // A new object holds one reference and QueryInterface adds the caller's. Releasing the
            // first leaves the caller as sole owner, or deletes the object if the interface was
            // refused.
            thing->Release();
            return result;
        });
        ASSERT_EQ(create(object), S_OK);
        EXPECT_EQ(object->Release(), 0u);
        useMachineFolder({});
        EXPECT_EQ(create(object), REGDB_E_CLASSNOTREG);
        CoUninitialize();
    });
}

TEST(Components, LibrariesRegisterTheirClasses) {
    useMachineFolder({});
    inThread([] {
        CoInitialize(nullptr);
        IUnknown* object = nullptr;
        // Writes the library's path as the key's default value. The size counts bytes with the
        // closing zero: 13 characters of C:\\server.dll make 28.
        const auto registerAt = [](const std::u16string& path) {
            HKEY key;
            ASSERT_EQ(RegCreateKeyExW(HKEY_CLASSES_ROOT,
                                      u"CLSID\\{11112222-3333-4444-5566-778899AABBCC}\\InprocServer32", 0,
                                      nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr),
                      ERROR_SUCCESS);
            RegSetValueExW(key, nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(path.c_str()),
                           static_cast<DWORD>((path.size() + 1) * 2));
            RegCloseKey(key);
        };
        registerAt(u"C:\\nowhere.dll");
        EXPECT_EQ(create(object), CO_E_DLLNOTFOUND);
        const auto server = hostPath(u"C:\\server.dll");
        std::filesystem::create_directories(server.parent_path());
        std::filesystem::copy_file(std::filesystem::path(TEST_LIBRARIES) / "thing_server.dll", server);
        registerAt(u"C:\\server.dll");
        ASSERT_EQ(create(object), S_OK);

        // Its code stays while an object lives, and goes with the last user of components.
        CoUninitialize();
        EXPECT_EQ(moduleUse(u"server.dll").references, 1);
        EXPECT_EQ(object->Release(), 0u);
        // Releasing the object doesn't unload the library by itself; the next time the last user
        // leaves does.
        CoInitialize(nullptr);
        CoUninitialize();
        EXPECT_EQ(moduleUse(u"server.dll").references, 0);

        addModule(u"deserted.dll", {{"DllGetClassObject", reinterpret_cast<void*>(makeWhileAllLeave)}});
        registerAt(u"C:\\deserted.dll");
        CoInitialize(nullptr);
        EXPECT_EQ(create(object), CLASS_E_CLASSNOTAVAILABLE);
        CoUninitialize();
        EXPECT_EQ(moduleUse(u"deserted.dll").references, 0);
    });
}

TEST(Components, IdentifiersAsText) {
    WCHAR text[39];
    // The text has 38 characters and needs room for 39 with its closing zero. One less gives 0.
    EXPECT_EQ(StringFromGUID2(kClass, text, 38), 0);
    EXPECT_EQ(StringFromGUID2(kClass, text, 39), 39);
    EXPECT_EQ(std::u16string(text), u"{11112222-3333-4444-5566-778899AABBCC}");
    GUID first, second, again;
    platform::testing::seedGuids(7);
    CoCreateGuid(&first);
    CoCreateGuid(&second);
    // The same seed starts the same sequence again.
    platform::testing::seedGuids(7);
    CoCreateGuid(&again);
    EXPECT_EQ(first, again);
    EXPECT_NE(first, second);
}

TEST(Components, CountedTextsHoldZeros) {
    // The length is given, so the zero in the middle counts and the closing one at index 3
    // doesn't.
    const BSTR text = SysAllocStringLen(u"a\0b", 3);
    EXPECT_EQ(SysStringLen(text), 3u);
    EXPECT_EQ(text[3], u'\0');
    VARIANT value{.vt = VT_BSTR};
    value.bstrVal = text;
    // Clearing frees the string as well, so it isn't freed separately.
    EXPECT_EQ(VariantClear(&value), S_OK);
    EXPECT_EQ(value.vt, VT_EMPTY);
    EXPECT_EQ(SysAllocString(nullptr), nullptr);
}
