// The libraries that extend the driver: which of them want to hear of which event, as the extension manifest
// says.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include <windows.h>

enum class DriverEvent {
    PrinterEventInitPre,
    PrinterEventInitPost,
    PrinterEventDelete,
    PrinterEventConnect,
    PrinterEventRefresh,
    DocEventStartDocPre,
    DocEventCreateDCPre,
    DocEventCreateDCPost,
    DocEventStartDocPost,
    DocEventStartPage,
    DocEventEndPage,
    DocEventResetDCPre,
    DocEventResetDCPost,
    DocPropSheetInit,
    DocPropSheetDestroy,
    DevPropSheetInit,
    DevPropSheetDestroy,
    DriverEventInit,
    DriverEventDelete,
    CommonUIProp,
};
inline constexpr std::size_t kDriverEvents = 20;
/// As manifests write it; also the function that the library of that event has.
std::u16string_view eventName(DriverEvent event);

/// Library names as the manifest has them, in its order. Whoever loads one makes sure that it is a plain file
/// name.
class EventHookTable {
public:
    std::vector<std::u16string>& operator[](DriverEvent event) {
        return lists[static_cast<std::size_t>(event)];
    }
    const std::vector<std::u16string>& operator[](DriverEvent event) const {
        return lists[static_cast<std::size_t>(event)];
    }

private:
    std::array<std::vector<std::u16string>, kDriverEvents> lists;
};

/// Nothing without a manifest or any event in it.
std::optional<EventHookTable> readEventHooks(std::u16string_view manifestPath);
