#include "device/device_port.h"

#include <future>

#include "device/bidi_servers.h"
#include "device/cartridges.h"
#include "device/device_query.h"
#include "device/installable_options.h"
#include "device/name_lists.h"
#include "device/patience.h"
#include "device/roll_updates.h"
#include "device/spooler_values.h"
#include "device/wait_cursor.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"
#include "rules/setup/printer_records.h"
#include "rules/ui_context.h"
#include "text.h"

template <class Question>
auto DevicePort::wait(Question question) {
    const WaitCursor waiting;
    const DWORD start = GetTickCount();
    auto answer = question();
    isSilent = !answer && GetTickCount() - start >= kSilence;
    return answer;
}

HANDLE DevicePort::printer() const {
    return sheet.core ? sheet.core->hPrinter : nullptr;
}

bool DevicePort::canUpdate() {
    return FindBidiServer(printer());
}

/// Where there was none when the printer was set up, its item is hidden and kept off. Now the printer says.
void DevicePort::offerNewDuplexUnit(HANDLE printer) const {
    constexpr WCHAR kKey[] = u"PrinterDriverData", kValue[] = u"DuplexerInstalled";
    OPTITEM* const unit = sheet.options().find(Feature::DuplexUnit);
    if (!unit || readPrinterText(printer, kKey, kValue) != u"FALSE") return;
    DeletePrinterDataExW(printer, kKey, kValue);
    unit->Flags &= ~OPTIF_HIDE;
}

bool DevicePort::update(OEMCUIPPARAM& block) {
    const auto lists = [&] {
        return std::pair(namesAtDevice(block.hPrinter, kUserMedia),
                         namesAtDevice(block.hPrinter, kOutputBins));
    };
    const auto before = lists();
    // What the sheet wanted to know it will ask again. A slow printer can tell meanwhile.
    std::map<std::u16string, std::future<std::optional<int>>> news;
    const std::u16string name(textAt(block.pPrinterName));
    for (const auto& [value, known] : answers)
        news[value] = std::async(std::launch::async, askSpooler, name, value);
    const bool updated = wait([&] { return UpdateDeviceFromBidi(block.hPrinter, sheet.description, false); });
    for (auto& [value, answer] : news) answers[value] = answer.get();
    hasAskedForCartridges = false;
    if (!updated) return false;
    noteConfiguredBy(block.hPrinter, ConfiguredBy::Printer);
    offerNewDuplexUnit(block.hPrinter);
    ApplyBidiResults(sheet);
    VUpdateRollInfo(sheet);
    const auto now = lists();
    if (isOtherList(before.first, now.first) || isOtherList(before.second, now.second))
        VWriteNotifyDate(block.hPrinter);
    return true;
}

void DevicePort::showError(HWND owner) {
    constexpr int kCaption = 3889, kNoConnection = 3890;
    MessageBoxW(owner, sheet.text(kNoConnection).c_str(), sheet.text(kCaption).c_str(), MB_ICONERROR);
}

void DevicePort::noteStatusUsed() {
    noteConfiguredBy(printer(), ConfiguredBy::Printer);
}

std::optional<int> DevicePort::ask(const WCHAR* value) {
    const auto known = answers.find(value);
    if (known != answers.end()) return known->second;
    if (isSilent || !sheet.core) return {};
    const std::u16string name(textAt(sheet.core->pPrinterName));
    return answers[value] = wait([&] { return askSpooler(name, value); });
}
std::optional<int> DevicePort::duplexUnit() {
    return ask(kDuplexUnitValue);
}
std::optional<int> DevicePort::secondTray() {
    return ask(kInputBinValue);
}
/// The device's settings open with them: nobody waits, and what the printer says now shows with the next
/// choice.
int DevicePort::cartridges() {
    if (sheet.core && !isSilent && !std::exchange(hasAskedForCartridges, true))
        askForCartridges(textAt(sheet.core->pPrinterName));
    return toldCartridges(printer()).value_or(0);
}

void DevicePort::noteChosenCartridges() {
    noteCartridges(sheet);
}

std::vector<std::u16string> DevicePort::outputBinNames() {
    return namesAtDevice(printer(), kOutputBins);
}
std::vector<std::u16string> DevicePort::mediaNames() {
    return namesAtDevice(printer(), kUserMedia);
}
