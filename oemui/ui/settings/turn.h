// What programs do with a printer's data one after the other.
#pragma once

#include <string>

#include "owned.h"

class Turn {
public:
    /// Waits for others. A program that is killed gives its turn back.
    Turn(std::u16string_view work, std::u16string printerName);
    ~Turn();
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;
    /// False when others never came to an end.
    explicit operator bool() const { return isMine; }

private:
    KernelHandle mutex;
    bool isMine;
};
