// The core's own interfaces, published to plug-ins.
#include <objbase.h>

#include <algorithm>
#include <cstring>
#include <set>

#include "com/object.h"
#include "drivercore/devmode.h"
#include "drivercore/plugin.h"

namespace platform::drivercore {
namespace {

/// A list that the caller frees; the texts in it belong to the description.
template <class List, class Keep>
HRESULT listKeywords(const List& list, Keep keep, LPCSTR** texts, PDWORD count) {
    // Only the array is allocated, with one place more than the list has, so that an empty list
    // still gets a block. The count tells how many places are filled, which may be fewer than the
    // list's length.
    if (!texts || !count) return E_INVALIDARG;
    *count = 0;
    *texts = static_cast<LPCSTR*>(CoTaskMemAlloc(sizeof(LPCSTR) * (list.size() + 1)));
    if (!*texts) return E_OUTOFMEMORY;
    for (std::size_t i = 0; i < list.size(); ++i)
        if (keep(static_cast<int>(i))) (*texts)[(*count)++] = list[i].keyword.c_str();
    return S_OK;
}
/// Not one that a user added.
bool isPrinters(const Option& option) {
    return option.toldKeyword.empty();
}

// Gives plug-ins a view of one printer's features and choices by keyword. The settings are read
// once, at construction, and serve as the base; a call that brings a DEVMODE lays it over a copy,
// so calls don't affect each other through this object. Calls that concern the user interface are
// passed on to the procedures of the object they come with.
class CoreInterface final : public References<IPrintOemDriverUI, IPrintCoreHelperUni> {
public:
    explicit CoreInterface(const Printer& printer)
        : description_(printer.description), installed_(printerSettings(printer)) {}

    HRESULT QueryInterface(REFIID id, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        // IUnknown has to give the same pointer at each request, as COM tells objects apart by it,
        // so it is tied to one of the two bases.
        if (id == IID_IUnknown || id == IID_IPrintOemDriverUI)
            *object = static_cast<IPrintOemDriverUI*>(this);
        // The general helper is there for every printer, the Uni one only where the description
        // isn't PostScript.
        if (id == IID_IPrintCoreHelper || (id == IID_IPrintCoreHelperUni && !description_->postScript))
            *object = static_cast<IPrintCoreHelperUni*>(this);
        if (!*object) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }

    HRESULT DrvGetDriverSetting(PVOID object, LPCSTR feature, PVOID output, DWORD bytes, PDWORD needed,
                                PDWORD options) override {
        // A missing object, a missing table and a refusal by the procedure all end as E_FAIL.
        const OEMUIPROCS* procedures = proceduresOf(object);
        return procedures && procedures->DrvGetDriverSetting(object, feature, output, bytes, needed, options)
                   ? S_OK
                   : E_FAIL;
    }
    HRESULT DrvUpgradeRegistrySetting(HANDLE printer, LPCSTR feature, LPCSTR option) override {
        if (!printer || !feature || !option) return E_INVALIDARG;
        return storePrinterOption(printer, feature, option) == ERROR_SUCCESS ? S_OK : E_FAIL;
    }
    HRESULT DrvUpdateUISetting(PVOID object, PVOID item, DWORD previous, DWORD mode) override {
        const OEMUIPROCS* procedures = proceduresOf(object);
        return procedures && procedures->DrvUpdateUISetting(object, item, previous, mode) ? S_OK : E_FAIL;
    }

    HRESULT GetOption(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR* option) override {
        if (!feature || !option) return E_INVALIDARG;
        const int index = description_->featureIndex(feature);
        if (index < 0) return E_INVALIDARG;
        *option = settingsOf(devmode, bytes).choices.chosenOption(index).told().c_str();
        return S_OK;
    }
    HRESULT SetOptions(PDEVMODEW devmode, DWORD bytes, BOOL resolveConflicts,
                       const PRINT_FEATURE_OPTION* pairs, DWORD count, PDWORD written,
                       PDWORD result) override;
    HRESULT EnumConstrainedOptions(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR** options,
                                   PDWORD count) override {
        const int index = feature ? description_->featureIndex(feature) : -1;
        if (index < 0) return E_INVALIDARG;
        const Settings settings = settingsOf(devmode, bytes);
        const auto& all = description_->features[static_cast<std::size_t>(index)].options;
        // Tests each option against the choices in the DEVMODE, or the installed ones if it can't
        // be used. Options that a user added are left out even if they conflict.
        const auto conflicts = [&](int option) {
            return isPrinters(all[static_cast<std::size_t>(option)]) &&
                   settings.choices.conflicts(index, option);
        };
        return listKeywords(all, conflicts, options, count);
    }
    HRESULT WhyConstrained(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR option,
                           const PRINT_FEATURE_OPTION** reasons, PDWORD count) override;
    // Hidden features are listed too, as nothing is filtered here.
    HRESULT EnumFeatures(LPCSTR** features, PDWORD count) override {
        return listKeywords(
            description_->features, [](int) { return true; }, features, count);
    }
    HRESULT EnumOptions(LPCSTR feature, LPCSTR** options, PDWORD count) override {
        const int index = feature ? description_->featureIndex(feature) : -1;
        if (index < 0) return E_INVALIDARG;
        const auto& all = description_->features[static_cast<std::size_t>(index)].options;
        const auto own = [&](int option) { return isPrinters(all[static_cast<std::size_t>(option)]); };
        return listKeywords(all, own, options, count);
    }

    // This printer's own fonts take no other's place, and nobody reads its description as a stream.
    HRESULT GetFontSubstitution(LPCWSTR, LPCWSTR*) override { return E_NOTIMPL; }
    HRESULT SetFontSubstitution(LPCWSTR, LPCWSTR) override { return E_NOTIMPL; }
    HRESULT CreateGDLSnapshot(DEVMODEW*, DWORD, DWORD, IStream**) override { return E_NOTIMPL; }
    HRESULT CreateDefaultGDLSnapshot(DWORD, IStream**) override { return E_NOTIMPL; }
    HRESULT CreateInstanceOfMSXMLObject(REFCLSID classId, IUnknown* outer, DWORD context, REFIID id,
                                        void** object) override {
        return CoCreateInstance(classId, outer, context, id, object);
    }

private:
    static const OEMUIPROCS* proceduresOf(PVOID object) {
        return object ? static_cast<OEMUIOBJ*>(object)->pOemUIProcs : nullptr;
    }
    // The order matters: the bytes must reach dmFields before the size is worked out, because
    // dmSize and dmDriverExtra lie in front of it. Only then can the full size be compared with
    // what the caller has.
    static bool isWhole(const DEVMODEW* devmode, DWORD bytes) {
        return devmode && bytes >= offsetof(DEVMODEW, dmFields) && devmodeSize(*devmode) <= bytes;
    }
    // A DEVMODE that is null or too short is passed over without an error, and the installed
    // settings stand. SetOptions, which has to write it back, checks for that first.
    Settings settingsOf(const DEVMODEW* devmode, DWORD bytes) const {
        Settings settings = installed_;
        if (isWhole(devmode, bytes)) readDevmode(*devmode, settings);
        return settings;
    }

    // Shared, so that the keywords handed out as bare pointers stay valid at least as long as this
    // object.
    std::shared_ptr<const Description> description_;
    Settings installed_;
};

// Applies the pairs to a copy of the settings and writes the DEVMODE once at the end, so an
// argument refused at the start leaves it untouched. Conflicts that remain are no failure: the
// choices are still written, and only the result tells of them.
HRESULT CoreInterface::SetOptions(PDEVMODEW devmode, DWORD bytes, BOOL resolveConflicts,
                                  const PRINT_FEATURE_OPTION* pairs, DWORD count, PDWORD written,
                                  PDWORD result) {
    if (!isWhole(devmode, bytes) || (count > 0 && !pairs)) return E_INVALIDARG;
    Settings settings = settingsOf(devmode, bytes);
    std::vector<int> chosen;
    for (DWORD i = 0; i < count; ++i) {
        const int feature = pairs[i].pszFeature ? description_->featureIndex(pairs[i].pszFeature) : -1;
        // A pair with an unknown feature or option is skipped and the rest still count: of three
        // pairs with one unknown, two are reported as written. A feature named twice counts twice.
        if (feature < 0 || !pairs[i].pszOption) continue;
        const int option =
            optionIndex(description_->features[static_cast<std::size_t>(feature)], pairs[i].pszOption);
        if (option < 0) continue;
        settings.choices.choose(feature, option);
        chosen.push_back(feature);
    }
    // Has to be asked before resolving; afterwards a conflict that was settled would look like one
    // that had never been there.
    const bool conflicted = settings.choices.hasConflict();
    if (resolveConflicts) settings.choices.resolve(chosen);
    if (!updateDevmode(settings, *devmode)) return E_INVALIDARG;
    if (written) *written = static_cast<DWORD>(chosen.size());
    // If resolving wasn't asked for, a conflict found above is still there and is reported as
    // remaining.
    if (result)
        *result = !conflicted                      ? SETOPTIONS_RESULT_NO_CONFLICT
                  : settings.choices.hasConflict() ? SETOPTIONS_RESULT_CONFLICT_REMAINED
                                                   : SETOPTIONS_RESULT_CONFLICT_RESOLVED;
    return S_OK;
}

/// The other choices that the option can't be had with.
HRESULT CoreInterface::WhyConstrained(const DEVMODEW* devmode, DWORD bytes, LPCSTR feature, LPCSTR option,
                                      const PRINT_FEATURE_OPTION** reasons, PDWORD count) {
    if (!feature || !option || !reasons || !count) return E_INVALIDARG;
    *count = 0;
    const int index = description_->featureIndex(feature);
    const auto& features = description_->features;
    const int wanted = index < 0 ? -1 : optionIndex(features[static_cast<std::size_t>(index)], option);
    if (wanted < 0) return E_INVALIDARG;
    Settings settings = settingsOf(devmode, bytes);
    // The option is chosen on a copy, as if the user had taken it, and the clashes this leads to
    // are the reasons.
    settings.choices.choose(index, wanted);
    std::set<int> others;
    // Joins all sets that contain the feature. With feature 1 and the clashes {1, 4}, {2, 5} and
    // {1, 3, 4}, the others are 3 and 4: the set drops the repeated 4, and the feature itself is
    // taken out below.
    for (const std::vector<int>& clash : settings.choices.clashes())
        if (std::find(clash.begin(), clash.end(), index) != clash.end())
            others.insert(clash.begin(), clash.end());
    others.erase(index);
    // One place more than needed, so that an option without reasons gives an empty list and not a
    // request for 0 bytes. The caller frees the array, but not the texts it points to.
    auto* const list = static_cast<PRINT_FEATURE_OPTION*>(
        CoTaskMemAlloc(sizeof(PRINT_FEATURE_OPTION) * (others.size() + 1)));
    if (!list) return E_OUTOFMEMORY;
    // Each reason pairs a feature's keyword with the option now chosen for it, in the order of the
    // features.
    for (const int other : others)
        list[(*count)++] = {features[static_cast<std::size_t>(other)].keyword.c_str(),
                            features[static_cast<std::size_t>(other)]
                                .options[static_cast<std::size_t>(settings.choices.chosen(other))]
                                .told()
                                .c_str()};
    *reasons = list;
    return S_OK;
}

}  // namespace

IUnknown* createCoreInterface(const Printer& printer) {
    // The class has two interface bases, each with an IUnknown of its own, so the cast must name
    // one; it is the one that QueryInterface gives for IUnknown.
    return static_cast<IPrintOemDriverUI*>(new CoreInterface(printer));
}

}  // namespace platform::drivercore
