// Everything that a person can set for a printer and its documents: the chosen options, and the few numbers.
#pragma once

#include <string>

#include "drivercore/options.h"

namespace platform::drivercore {

struct Settings {
    explicit Settings(std::shared_ptr<const Description> description);

    Choices choices;
    int copies = 1;
    bool collate = true;
    int scalePercent = 100;
    SIZE customPaper{};  // micrometres; what a paper of the user's own size measures
    /// By paper source: 0 when it holds none, else the number of the paper counted from 1.
    std::vector<LONG> trayForms;

    /// The same settings for the same printer, after users added or removed papers. One that has gone gives
    /// way to the usual one.
    void adopt(std::shared_ptr<const Description> description);

    /// Keyword of the option that a feature has now, or an attribute's value; null when neither exists.
    const std::string* valueOf(std::string_view keyword) const;
};

}  // namespace platform::drivercore
