/*
 * Finds the network address behind a port's name by one of two routes. networkAddressOf first
 * turns away local and USB ports. Names that begin with kBusPort lead through the registry to a
 * device path, and the device itself is then asked with a SCSI command; other names are looked up
 * among the ports of the print monitors. Failure at any step comes out as nothing, so a caller
 * can't tell a local port from a device that didn't answer.
 */
#include "printer/network_port.h"

#include <ntddscsi.h>
#include <algorithm>
#include <cstring>

#include "owned.h"
#include "registry_value.h"
#include "text.h"

namespace {
RegistryKey openKey(HKEY parent, const std::u16string& path) {
    RegistryKey key;
    RegOpenKeyExW(parent, path.c_str(), 0, KEY_READ, key.receive());
    return key;
}

// --- ports of the print monitors

// A port names its device by address, by host name, or by the maker's own identifier.
std::optional<std::u16string> addressIn(HKEY port) {
    // The order is the order of preference. An empty value passes on to the next name, while a
    // value that is missing ends the search for this port.
    for (const WCHAR* const name : {u"IPAddress", u"HostName", u"ZVNetworkPrinterID"}) {
        const auto value = readRegistryValue(port, name);
        if (!value) return {};
        if (const std::u16string text = value->text(); !text.empty()) return text;
    }
    return {};
}

std::optional<std::u16string> monitorPortAddress(std::u16string_view portName) {
    const RegistryKey monitors =
        openKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\Print\\Monitors");
    std::optional<std::u16string> address;
    // The callbacks return true to end their search. The inner one stops at the port with the
    // exact name, even when it has no address; the outer one then goes on to the next monitor, and
    // stops only once an address was found.
    findSubKey(monitors.get(), [&](const std::u16string& monitor) {
        const RegistryKey ports = openKey(monitors.get(), monitor + u"\\Ports");
        findSubKey(ports.get(), [&](const std::u16string& port) {
            if (port != portName) return false;
            address = addressIn(openKey(ports.get(), port).get());
            return true;
        });
        return address.has_value();
    });
    return address;
}

// --- printers on a FireWire bus, which carry their network address

constexpr WCHAR kBusPort[] = u"1394_";
constexpr WCHAR kBusDevices[] =
    u"SYSTEM\\CurrentControlSet\\Control\\DeviceClasses\\{28d78fad-5a12-11d1-ae5b-0000f803a8c2}";

std::optional<std::u16string> busDevicePath(int portNumber) {
    const RegistryKey devices = openKey(HKEY_LOCAL_MACHINE, kBusDevices);
    std::optional<std::u16string> path;
    findSubKey(devices.get(), [&](const std::u16string& device) {
        const RegistryKey settings = openKey(devices.get(), device + u"\\#\\Device Parameters");
        const auto base = readRegistryValue(settings.get(), u"Base Name");
        const auto number = readRegistryValue(settings.get(), u"Port Number");
        // Both values must fit: the base name says which kind of port it is, and the number which
        // one. A device that lacks either value is passed over.
        if (!base || base->text() != kBusPort || !number ||
            number->number() != static_cast<DWORD>(portNumber))
            return false;
        const auto link = readRegistryValue(openKey(devices.get(), device + u"\\#").get(), u"SymbolicLink");
        // SBP-2 is the protocol that carries SCSI commands over this bus, and busDeviceAddress
        // needs it for its question.
        if (!link || link->text().find(u"SBP2") == std::u16string::npos) return false;
        path = link->text();
        return true;
    });
    return path;
}

std::optional<std::u16string> busDeviceAddress(const std::u16string& path) {
    // The pass-through request needs a handle opened for both reading and writing, although only
    // an answer is fetched.
    const KernelHandle device(CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE,
                                          FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr, OPEN_EXISTING, 0,
                                          nullptr));
    if (!device) return {};
    constexpr UCHAR kInquiry = 0x12, kAnswerSize = 32;
    BYTE answer[512] = {};
    // The sense data must lie in the same block as the command, because the driver finds it by its
    // offset from the start. The answer goes straight to DataBuffer and so has memory of its own.
    // The time limit is 2 seconds.
    struct {
        SCSI_PASS_THROUGH_DIRECT command;
        BYTE sense[24];
    } request{};
    request.command = {.Length = sizeof request.command,
                       .TargetId = 1,
                       .CdbLength = 6,
                       .SenseInfoLength = sizeof request.sense,
                       .DataIn = SCSI_IOCTL_DATA_IN,
                       .DataTransferLength = sizeof answer,
                       .TimeOutValue = 2,
                       .DataBuffer = answer,
                       .SenseInfoOffset = offsetof(decltype(request), sense),
                       .Cdb = {kInquiry, 0, 0, 0, kAnswerSize}};
    DWORD returned = 0;
    if (!DeviceIoControl(device.get(), IOCTL_SCSI_PASS_THROUGH_DIRECT, &request, sizeof request, &request,
                         sizeof request, &returned, nullptr))
        return {};
    const BYTE* const address = answer + 36;
    // The buffer was zeroed before the call, so a device that leaves these bytes unfilled counts
    // as having no address, like one that reports zeros.
    if (std::all_of(address, address + 4, [](BYTE part) { return part == 0; })) return {};
    return formatText(u"%u.%u.%u.%u",
                      {DWORD{address[0]}, DWORD{address[1]}, DWORD{address[2]}, DWORD{address[3]}});
}
}  // namespace

std::optional<std::u16string> networkAddressOf(std::u16string_view portName) {
    constexpr std::u16string_view kLocalPorts[] = {u"FILE:", u"LPT1:", u"LPT2:", u"LPT3:",
                                                   u"COM1:", u"COM2:", u"COM3:", u"COM4:"};
    const bool local =
        std::find(std::begin(kLocalPorts), std::end(kLocalPorts), portName) != std::end(kLocalPorts);
    if (local || portName.starts_with(u"USB")) return {};
    if (!portName.starts_with(kBusPort)) return monitorPortAddress(portName);
    // "1394_2" leaves "2", which must equal the device's port number in the registry. Without a
    // number after the prefix nothing is looked up.
    const auto number = leadingNumber(portName.substr(textAt(kBusPort).size()));
    const auto path = number ? busDevicePath(*number) : std::nullopt;
    return path ? busDeviceAddress(*path) : std::nullopt;
}
