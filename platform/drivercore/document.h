// A document's settings for one printer in both forms that a sheet works with: option items and a DEVMODE.
#pragma once

#include "drivercore/devmode.h"
#include "drivercore/option_tree.h"
#include "drivercore/plugin.h"

namespace platform::drivercore {

class Document {
public:
    /// The printer's defaults, with what the DEVMODE asks for. It may be null, short, foreign or damaged.
    Document(const Printer& printer, const Plugin* plugin, const DEVMODEW* wanted,
             DWORD mode = OEMCUIP_DOCPROP);

    Settings& settings() { return settings_; }
    OptionTree& tree() { return tree_; }
    DEVMODEW* devmode() { return devmode_.get(); }
    std::size_t size() const { return devmode_.size(); }
    void* pluginPart() { return pluginBytes_ ? drivercore::pluginPart(*devmode_.get()).data() : nullptr; }

    /// Brings items, settings and DEVMODE together after pages or a plug-in changed any of them.
    void gather();
    /// The same, and resolves conflicts in favour of the features named.
    void settle(std::span<const int> keep = {});
    /// The items say what counts, whatever the DEVMODE holds.
    void takeItems();

    /// The printer has other papers than before. The one chosen gives way to the printer's usual one when it
    /// has gone.
    void takePapers();

private:
    void missTrays();
    void merge(const DEVMODEW& wanted);
    void callPlugin(DWORD mode, const DEVMODEW* in, std::span<unsigned char> pluginIn);

    const Printer& printer_;
    const Plugin* plugin_;
    std::size_t pluginBytes_;
    Settings settings_;
    DevmodeBlock devmode_;
    OptionTree tree_;
    const DWORD mode_;
};

}  // namespace platform::drivercore
