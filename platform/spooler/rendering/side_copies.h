// Copies that the device makes by itself: finished sides come again, or are kept and painted again.
#pragma once

#include <cstdio>
#include <memory>
#include <vector>

#include "spooler/rendering/sheets.h"

namespace platform::spooler {

/// Paints what was recorded of a whole side on its paper.
void paintSide(const SheetFormat& format, QPaintDevice* canvas, std::vector<BYTE> recorded);

class SideCopies {
public:
    /// The side in work on the sheets. `copies` counts that one. False when the disk is full.
    bool keep(const Sheets& sheets, const SheetFormat& format, int copies, const std::vector<BYTE>& drawn);
    /// Prints what was kept in its order, again and again until each side has its copies, and forgets it.
    bool print(Sheets& sheets);

private:
    struct Side {
        int copies;
        int repeatable;  // 0: painted from what follows
        SheetFormat format;
        long at;
        std::size_t bytes;
    };
    bool printSide(Sheets& sheets, const Side& side) const;
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Close> file_;
    std::vector<Side> sides_;
};

}  // namespace platform::spooler
