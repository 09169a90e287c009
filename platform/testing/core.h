// For tests: what the driver core was told, and a printer's options without a window and without a plug-in.
#pragma once

#include <prcomoem.h>

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// One call of the core's update procedure, as it found the item.
struct CoreUpdate {
    std::string feature;  // empty for items without a keyword
    std::uint8_t role;    // DMPUB_
    LONG selection;
    LONG previous;
    DWORD mode;    // OEMCUIP_DOCPROP or OEMCUIP_PRNPROP
    bool marked;   // the chosen option carried the conflict mark
    bool changed;  // the item carried OPTIF_CHANGED
};

/// Records the update calls of all threads while it lives. One at a time.
class CoreUpdates {
public:
    CoreUpdates();
    ~CoreUpdates();
    CoreUpdates(const CoreUpdates&) = delete;
    CoreUpdates& operator=(const CoreUpdates&) = delete;
    /// The calls since the last take().
    std::vector<CoreUpdate> take();
};

/// A printer's options as a plug-in sees them in an open sheet. The description decides everything; the
/// constraints answer as in a real sheet. Fill in hPrinter or add own items (pOEMOptItems) where a test needs
/// them.
class PrinterOptions {
public:
    explicit PrinterOptions(const std::filesystem::path& description, DWORD mode = OEMCUIP_DOCPROP);
    /// From the text of a description in the test itself.
    static PrinterOptions fromText(std::string_view text, DWORD mode = OEMCUIP_DOCPROP);
    PrinterOptions(PrinterOptions&&) noexcept;
    ~PrinterOptions();

    /// With items, heap, public DEVMODE and a zeroed plug-in part of 6552 bytes; no printer handle.
    OEMCUIPPARAM* block();

    /// The item of a feature, or null.
    OPTITEM* item(std::string_view feature);
    std::string chosen(std::string_view feature);
    /// As a person would in the sheet. False when there is no such item or option.
    bool choose(std::string_view feature, std::string_view option);
    /// Whether the option carries the conflict mark now.
    bool conflicts(std::string_view feature, std::string_view option);

private:
    struct State;
    explicit PrinterOptions(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

/// A printer's description among the files that were built, e.g. "office_pcl.gpd".
std::filesystem::path samplePrinter(std::string_view file);

}  // namespace platform
