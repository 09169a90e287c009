// Watches raw bytes go by, to know whether the last page still needs a form feed.
#pragma once

#include <windows.h>

#include <span>

#include "datatypes.h"

/// Knows the escape sequences of dot-matrix printers, for the data in them may look like text.
class FormFeedScanner {
public:
    explicit FormFeedScanner(FormFeed wanted) : wanted(wanted) {}
    void Scan(std::span<const char> bytes);
    bool NeedsFormFeed() const;

private:
    enum class State { Text, Escape, Bracket, ToNul, CountLow, CountHigh, Skip };
    enum class Tail { Text, FormFeed, Ejected };

    void scanText(BYTE byte);
    void scanCommand(BYTE byte);
    void skip(unsigned bytes);

    const FormFeed wanted;
    State state = State::Text;
    Tail tail = Tail::Text;  // what came last
    unsigned left = 0;       // bytes of data still to skip
};
