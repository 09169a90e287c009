// The pens of an ink printer, as its status text tells them in hexadecimal digits.
#pragma once

#include <winspool.h>
#include <optional>
#include <string_view>
#include <vector>

class PenStatus {
public:
    /// Nothing without a status, or for one of an unknown form.
    static std::optional<PenStatus> read(HANDLE printer);
    static std::optional<PenStatus> decode(std::string_view status);

    /// The code of the cartridges that are in; -1 for a set that nobody knows.
    int cartridgeSet() const;

private:
    /// 0 for a pen that the status doesn't tell of.
    int stateOf(int pen) const;

    bool tellsPens = true;
    int pensIn = 0;
    std::vector<int> states;
};
