#include "drivercore/document.h"

#include <algorithm>
#include <cstring>

#include "drivercore/tray_table.h"

namespace platform::drivercore {

Document::Document(const Printer& printer, const Plugin* plugin, const DEVMODEW* wanted, DWORD mode)
    : printer_(printer),
      plugin_(plugin),
      pluginBytes_(plugin ? plugin->devmodeBytes() : 0),
      settings_(printerSettings(printer)),
      devmode_(writeDevmode(settings_, printer.name, pluginBytes_)),
      tree_(settings_, mode),
      mode_(mode) {
    missTrays();
    if (pluginBytes_ > 0) callPlugin(OEMDM_DEFAULT, nullptr, {});
    if (const DevmodeBlock stored = storedDevmode(printer); stored.size() > 0) merge(*stored.get());
    if (wanted) merge(*wanted);
    tree_.refresh();
    tree_.keepInStep(devmode_.get());
}

/// In the printer's properties people switch them on and off.
void Document::missTrays() {
    if (mode_ == OEMCUIP_DOCPROP) excludeMissingTrays(settings_);
}

/// The DEVMODE's choices become the document's; the plug-in does the same for its own part.
void Document::merge(const DEVMODEW& wanted) {
    if (wanted.dmSize < offsetof(DEVMODEW, dmFields) + sizeof(DWORD)) return;
    readDevmode(wanted, settings_);
    updateDevmode(settings_, *devmode_.get());
    if (pluginBytes_ == 0) return;

    // The plug-in reads its whole part, whatever the DEVMODE claims to hold of it.
    std::vector<unsigned char> part(pluginBytes_);
    const auto given = drivercore::pluginPart(wanted);
    OEM_DMEXTRAHEADER header{};
    if (given.size() >= sizeof(header)) std::memcpy(&header, given.data(), sizeof(header));
    const bool isPlugins = header.dwSignature == plugin_->signature() && header.dwSize <= given.size();
    const auto current = drivercore::pluginPart(*devmode_.get());
    if (isPlugins)
        std::copy_n(given.begin(), std::min(given.size(), part.size()), part.begin());
    else
        std::copy(current.begin(), current.end(), part.begin());
    const bool isComplete = !isPlugins || header.dwSize == pluginBytes_;
    callPlugin(isComplete ? OEMDM_MERGE : OEMDM_CONVERT, &wanted, part);
}

void Document::callPlugin(DWORD mode, const DEVMODEW* in, std::span<unsigned char> pluginIn) {
    tree_.refresh();
    // The plug-in may write into the public part that it is given. Later systems have a longer one.
    const DEVMODEW* const given = in ? in : devmode_.get();
    DevmodeBlock publicIn;
    const std::size_t known = std::min<std::size_t>(given->dmSize, publicIn.size());
    std::memcpy(publicIn.get(), given, known);
    publicIn->dmSize = static_cast<WORD>(known);
    publicIn->dmDriverExtra = 0;  // nothing follows this copy
    const auto out = drivercore::pluginPart(*devmode_.get());
    OEMDMPARAM parameters{.cbSize = sizeof(OEMDMPARAM),
                          .pdriverobj = tree_.object(),
                          .hPrinter = printer_.handle,
                          .hModule = plugin_->module(),
                          .pPublicDMIn = publicIn.get(),
                          .pPublicDMOut = devmode_.get(),
                          .pOEMDMIn = pluginIn.empty() ? nullptr : pluginIn.data(),
                          .pOEMDMOut = out.data(),
                          .cbBufSize = static_cast<DWORD>(out.size())};
    // A refusal still leaves a part that can be used: the defaults, or what was taken over before it.
    (*plugin_)->DevMode(mode, &parameters);
    readPublicFields(*devmode_.get(), settings_);
    updateDevmode(settings_, *devmode_.get());
}

void Document::gather() {
    // Public fields follow each change of an item, so that what differs was written past the items.
    const Settings before = settings_;
    readPublicFields(*devmode_.get(), settings_);
    tree_.showChangesSince(before);
    takeItems();
}

void Document::takeItems() {
    tree_.updateAll();
    updateDevmode(settings_, *devmode_.get());
}

void Document::takePapers() {
    const auto before = settings_.choices.sharedDescription();
    const int feature = before->featureWithRole(DMPUB_FORMNAME);
    if (feature < 0 || before == printer_.description) return;
    const std::string chosen = settings_.choices.chosenOption(feature).keyword;
    settings_.adopt(printer_.description);
    missTrays();
    const auto& papers = printer_.description->features[static_cast<std::size_t>(feature)];
    if (optionIndex(papers, chosen) < 0) {
        Settings usual = printerSettings(printer_);
        if (const DevmodeBlock stored = storedDevmode(printer_); stored.size() > 0)
            readDevmode(*stored.get(), usual);
        settings_.choices.choose(feature, usual.choices.chosen(feature));
    }
    tree_.takePapers(before->features[static_cast<std::size_t>(feature)]);
    updateDevmode(settings_, *devmode_.get());
}

void Document::settle(std::span<const int> keep) {
    gather();
    settings_.choices.resolve(keep);
    tree_.refresh();
    updateDevmode(settings_, *devmode_.get());
}

}  // namespace platform::drivercore
