#include "preview_component.h"

#include "component_files.h"
#include "owned.h"
#include "text.h"

/// A component with short addresses follows them from entry to entry.
static void link(std::span<PreviewPageEntry> entries) {
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const auto next = i + 1 < entries.size() ? reinterpret_cast<std::uintptr_t>(&entries[i + 1]) : 0;
        entries[i].next = next <= 0xFFFFFFFF ? static_cast<std::uint32_t>(next) : 0;
    }
}

bool runPreviewComponent(PreviewBlock block, std::span<PreviewPageEntry> entries) {
    const Printer printer(std::u16string(textIn(block.printer)).c_str(), 0);
    const auto path = printer ? componentPath(printer.get(), Component::Preview) : std::nullopt;
    const Library component(path ? LoadLibraryW(path->c_str()) : nullptr);
    if (!component) return false;
    const auto show =
        reinterpret_cast<BOOL (*)(PreviewBlock)>(GetProcAddress(component.get(), "BDisplayZVPrintPreview"));
    if (!show) return false;
    link(entries);
    block.entries = entries.empty() ? nullptr : entries.data();
    return show(block) != 0;
}
