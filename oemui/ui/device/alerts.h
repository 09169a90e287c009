// What can be wrong with a printer, as the driver's feature description tells it: values to ask for, and the
// messages that stand for their answers.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "alert_results.h"
#include "device/answer_cache.h"
#include "rules/description/xml_node.h"

/// What a program gets to know when a message's link is clicked.
struct AlertArgument {
    enum class Value { Utility, Printer, Locale, Paper, Nothing };
    std::u16string name;  // put before the value, unless it is empty
    Value value = Value::Nothing;
};

struct AlertMessage {
    int bit = 0;     // of an answer that is a row of bits
    int number = 0;  // of any other
    int text = -1;
    AlertSeverity severity = AlertSeverity::None;
    std::vector<AlertArgument> command;  // the first one is the program
};

struct AlertGroup;

struct DeviceAlert {
    std::u16string name;
    std::u16string identifier;  // "%d" in it stands for a number that other answers give
    std::vector<AlertMessage> messages;
    int suffix = -1;  // the text that all messages of one answer share
    std::vector<AlertGroup> groups;
    int low = -1, high = -1;  // numbers to try one after another
};

/// Asked only when the answer above fits: -1 fits always.
struct AlertGroup {
    int bit = -1;
    int number = -1;
    std::vector<DeviceAlert> alerts;
    std::vector<DeviceAlert> numbered;  // for the number of the bit, or the answer
    std::vector<DeviceAlert> ranges;
};

/// Several questions at once: each time may take the printer seconds. One answer for each identifier.
using AskDevice =
    std::function<std::vector<std::optional<DeviceAnswer>>(const std::vector<std::u16string>& identifiers)>;

class DeviceAlertSet {
public:
    /// False when the document describes no alerts, or several sets of them.
    bool load(const XmlNode& document);

    /// Fills in the query's results. A printer that falls silent is itself an alert.
    void evaluate(AlertQuery& query) const;

    /// The part that only depends on what the printer answers.
    std::vector<AlertResult> evaluate(const AlertQuery& query, const AskDevice& ask) const;

private:
    // An evaluation that nobody waits for any more may still need them.
    std::shared_ptr<const std::vector<DeviceAlert>> alerts;
};
