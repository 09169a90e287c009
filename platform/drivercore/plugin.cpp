/*
 * Loads the plug-in's library, gets an object from its class factory and prepares it for use.
 * load() drives create(), which tries IPrintOemUI2 before IPrintOemUI, hands over the core's
 * interface and then asks for signature and DEVMODE size. A failure on the way to an interface
 * makes load() give up; a refused question about signature or size only leaves a zero.
 */
#include "drivercore/plugin.h"

#include "kernel/text.h"

namespace platform::drivercore {
namespace {

constexpr CLSID kPluginClass = {0xABCE80D7, 0x9F46, 0x11D1, {0x88, 0x2A, 0x00, 0xC0, 0x4F, 0xB9, 0x61, 0xEC}};
using GetClassObject = HRESULT (*)(REFCLSID, REFIID, void**);

IUnknown* createObject(HMODULE module, REFIID id) {
    // The library is asked directly, so its class needs no registration.
    const auto getClass = reinterpret_cast<GetClassObject>(GetProcAddress(module, "DllGetClassObject"));
    void* factory = nullptr;
    if (!getClass || !SUCCEEDED(getClass(kPluginClass, IID_IClassFactory, &factory)) || !factory)
        return nullptr;
    void* object = nullptr;
    const HRESULT result = static_cast<IClassFactory*>(factory)->CreateInstance(nullptr, id, &object);
    static_cast<IClassFactory*>(factory)->Release();
    return SUCCEEDED(result) ? static_cast<IUnknown*>(object) : nullptr;
}

}  // namespace

std::unique_ptr<Plugin> Plugin::load(const Printer& printer) {
    if (printer.description->plugin.empty()) return nullptr;
    std::unique_ptr<Plugin> plugin(new Plugin);
    if (plugin->create(printer)) return plugin;
    OutputDebugStringW(
        (u"The printer's plug-in can't be used: " + toUtf16(printer.description->plugin) + u"\n").c_str());
    return nullptr;
}

bool Plugin::create(const Printer& printer) {
    // No separator is added, so driverFolder must end with one.
    module_ = LoadLibraryW((printer.driverFolder + toUtf16(printer.description->plugin)).c_str());
    if (!module_) return false;
    // Both pointers share the one reference that createObject() returns, so the destructor
    // releases interface_ alone.
    if (IUnknown* object = createObject(module_, IID_IPrintOemUI2))
        interface_ = second_ = static_cast<IPrintOemUI2*>(object);
    else
        interface_ = static_cast<IPrintOemUI*>(createObject(module_, IID_IPrintOemUI));
    if (!interface_) return false;
    publishCore(printer);
    askForDevmode(printer);
    return true;
}

IUnknown* Plugin::create(REFIID id) const {
    return createObject(module_, id);
}

/// A plug-in takes one interface at each call: the procedures first, then the helper if it wants it.
void Plugin::publishCore(const Printer& printer) {
    IUnknown* core = createCoreInterface(printer);
    interface_->PublishDriverInterface(core);
    DWORD wanted = 0, needed = 0;
    const HRESULT asked =
        interface_->GetInfo(OEMGI_GETREQUESTEDHELPERINTERFACES, &wanted, sizeof(wanted), &needed);
    if (SUCCEEDED(asked) && (wanted & OEMPUBLISH_IPRINTCOREHELPER)) interface_->PublishDriverInterface(core);
    // Gives up this function's own reference; a plug-in that keeps the interface holds one itself.
    core->Release();
}

void Plugin::askForDevmode(const Printer& printer) {
    DWORD needed = 0;
    if (!SUCCEEDED(interface_->GetInfo(OEMGI_GETSIGNATURE, &signature_, sizeof(signature_), &needed)))
        signature_ = 0;
    OEMDMPARAM parameters{.cbSize = sizeof(OEMDMPARAM), .hPrinter = printer.handle, .hModule = module_};
    // A size above 0x8000 is dropped as if there were no private part: 0x8000 stays, 0x8001
    // becomes 0.
    if (SUCCEEDED(interface_->DevMode(OEMDM_SIZE, &parameters))) devmodeBytes_ = parameters.cbBufSize;
    // All parts of a DEVMODE are measured in 16 bits.
    if (devmodeBytes_ > 0x8000) devmodeBytes_ = 0;
}

Plugin::~Plugin() {
    // The interface's code lies in the library, so the release must come before FreeLibrary.
    if (interface_) interface_->Release();
    if (module_) FreeLibrary(module_);
}

}  // namespace platform::drivercore
