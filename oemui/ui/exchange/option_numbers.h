// The numbers by which the device knows the driver's papers, sources and media: settings hold these, tickets
// the driver's keywords.
#pragma once

#include "printer/device_numbers.h"
#include "rules/ui_context.h"

/// A paper of several variants has one keyword, before the "~".
std::u16string withoutVariant(const std::u16string& keyword);

/// The driver's keyword for an option of a ticket or an administrator, which may be a name that people gave.
std::u16string driversOption(const CZVUiContext& sheet, std::u16string_view feature,
                             const std::u16string& option);

class OptionNumbers {
public:
    /// The item is one of DMPUB_FORMNAME, DMPUB_DEFSOURCE and DMPUB_MEDIATYPE.
    OptionNumbers(const OEMCUIPPARAM& block, BYTE item, const PaperListCache& lists);
    /// Asks the device for its list: an open sheet knows it already.
    OptionNumbers(const OEMCUIPPARAM& block, BYTE item);

    std::optional<int> numberOf(std::u16string_view keyword) const;
    std::optional<std::u16string> keywordOf(int number) const;

private:
    struct Entry {
        std::u16string keyword;
        int number;
    };
    std::vector<Entry> entries;  // what both of them list
};
