// Reads the description of a printer's alerts.
#include <algorithm>

#include "device/alerts.h"
#include "text.h"

namespace {
constexpr int kDeepest = 8;       // alerts within alerts
constexpr int kMostNumbers = 64;  // that one alert tries

/// Nothing but digits; -1 for anything else, and the usual value without the attribute.
int numberOf(const XmlNode& node, const WCHAR* attribute, int usual) {
    const auto text = node.attribute(attribute);
    if (!text) return usual;
    const bool isNumber = !text->empty() && std::all_of(text->begin(), text->end(),
                                                        [](WCHAR c) { return c >= u'0' && c <= u'9'; });
    return isNumber ? leadingNumber(*text).value_or(-1) : -1;
}

template <class Value, std::size_t N>
std::optional<Value> meaningOf(const std::pair<std::u16string_view, Value> (&words)[N],
                               std::u16string_view word) {
    for (const auto& row : words)
        if (row.first == word) return row.second;
    return {};
}

/// Empty when one of the arguments isn't known: the rest could mean something else.
std::vector<AlertArgument> commandOf(const XmlNode& message) {
    using Value = AlertArgument::Value;
    constexpr std::pair<std::u16string_view, Value> kValues[] = {{u"pu_exepath", Value::Utility},
                                                                 {u"printername", Value::Printer},
                                                                 {u"currlocale", Value::Locale},
                                                                 {u"currpaperid", Value::Paper},
                                                                 {u"", Value::Nothing}};
    std::vector<AlertArgument> command;
    for (const XmlNode& argument : message.child(u"cmdlineinfo").children(u"cl_param")) {
        const auto value = meaningOf(kValues, argument.attribute(u"param_value").value_or(u""));
        if (!value) return {};
        command.push_back({argument.attribute(u"param_name").value_or(u""), *value});
    }
    return command;
}

AlertMessage messageOf(const XmlNode& node) {
    constexpr std::pair<std::u16string_view, AlertSeverity> kSeverities[] = {
        {u"error", AlertSeverity::Error},
        {u"warning", AlertSeverity::Warning},
        {u"error_h", AlertSeverity::ErrorWithLink},
        {u"warning_h", AlertSeverity::WarningWithLink}};
    AlertMessage message;
    message.bit = numberOf(node, u"set_bit", 0);
    message.number = numberOf(node, u"set_val", 0);
    message.text = numberOf(node, u"alert_msg_strid", -1);
    message.severity =
        meaningOf(kSeverities, node.attribute(u"severity").value_or(u"")).value_or(AlertSeverity::None);
    message.command = commandOf(node);
    return message;
}

std::vector<DeviceAlert> alertsOf(const XmlNode& parent, const WCHAR* element, int depth);

AlertGroup groupOf(const XmlNode& node, int depth) {
    AlertGroup group;
    group.bit = numberOf(node, u"set_bit", -1);
    group.number = numberOf(node, u"set_val", -1);
    group.alerts = alertsOf(node, u"alerts_pmloid", depth);
    group.numbered = alertsOf(node, u"alerts_dynamic_pmloid", depth);
    group.ranges = alertsOf(node, u"alerts_range_pmloid", depth);
    std::erase_if(group.ranges, [](const DeviceAlert& alert) {
        return alert.low < 0 || alert.high < alert.low || alert.high - alert.low >= kMostNumbers;
    });
    return group;
}

std::vector<DeviceAlert> alertsOf(const XmlNode& parent, const WCHAR* element, int depth) {
    std::vector<DeviceAlert> alerts;
    if (depth > kDeepest) return alerts;
    for (const XmlNode& node : parent.children(element)) {
        DeviceAlert alert;
        alert.name = node.childText(u"alerts_pmlname");
        alert.identifier = node.childText(u"alerts_oidvalue");
        if (alert.identifier.empty()) continue;
        const XmlNode list = node.child(u"alerts_msg_list");
        alert.suffix = numberOf(list, u"msg_suffix", -1);
        for (const XmlNode& message : list.children(u"alerts_msg"))
            alert.messages.push_back(messageOf(message));
        for (const XmlNode& group :
             node.child(u"dependent_alerts_pmloids_list").children(u"dependent_alerts_pmloids"))
            alert.groups.push_back(groupOf(group, depth + 1));
        alert.low = numberOf(node, u"range_lo", -1);
        alert.high = numberOf(node, u"range_hi", -1);
        alerts.push_back(std::move(alert));
    }
    return alerts;
}
}  // namespace

bool DeviceAlertSet::load(const XmlNode& document) {
    const XmlNodes sets = document.query(u"//alerts_pmloids");
    alerts.reset();
    if (sets.size() != 1) return false;
    auto found = alertsOf(sets.front(), u"alerts_pmloid", 0);
    if (found.empty()) return false;
    alerts = std::make_shared<const std::vector<DeviceAlert>>(std::move(found));
    return true;
}
