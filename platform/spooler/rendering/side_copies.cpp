/*
 * Prints the further copies of sides. SideCopies::keep notes a side, as a number where the sheets
 * can repeat it and otherwise as its recorded drawing in a temporary file; print goes through the
 * notes in order, once for each copy, and forgets them whether or not that worked. Recorded
 * drawings are played by paintSide on a canvas of the paper's format.
 */
#include "spooler/rendering/side_copies.h"

#include "spooler/rendering/played_page.h"
#include "spooler/rendering/side_device.h"

namespace platform::spooler {

void paintSide(const SheetFormat& format, QPaintDevice* canvas, std::vector<BYTE> recorded) {
    const HDC context = draw::createContext(std::make_shared<SideDevice>(format.onPaper(), canvas));
    const XFORM way = format.wayToPaper();
    // SetWorldTransform fails in the compatible graphics mode.
    SetGraphicsMode(context, GM_ADVANCED);
    SetWorldTransform(context, &way);
    const RECT whole = {0, 0, format.capability(HORZRES), format.capability(VERTRES)};
    playPage(context, std::move(recorded), whole);
    DeleteDC(context);
}

bool SideCopies::keep(const Sheets& sheets, const SheetFormat& format, int copies,
                      const std::vector<BYTE>& drawn) {
    if (const int side = sheets.repeatable()) {
        sides_.push_back({.copies = copies, .repeatable = side});
        return true;
    }
    if (!file_) file_.reset(std::tmpfile());
    if (!file_) return false;
    std::fseek(file_.get(), 0, SEEK_END);
    sides_.push_back({copies, 0, format, std::ftell(file_.get()), drawn.size()});
    return std::fwrite(drawn.data(), 1, drawn.size(), file_.get()) == drawn.size();
}

bool SideCopies::print(Sheets& sheets) {
    bool sound = true, more = !sides_.empty();
    // Counts from 2, as the first copy isn't printed here. Side A with 2 copies and B with 3 come
    // out as A, B, then B; the round for copy 4 finds no side and ends the loop.
    for (int copy = 2; more && sound; ++copy) {
        more = false;
        for (const Side& side : sides_) {
            if (side.copies < copy || !sound) continue;
            sound = printSide(sheets, side);
            more = true;
        }
    }
    sides_.clear();
    file_.reset();
    return sound;
}

bool SideCopies::printSide(Sheets& sheets, const Side& side) const {
    if (side.repeatable) return sheets.repeat(side.repeatable);
    std::vector<BYTE> drawn(side.bytes);
    std::fseek(file_.get(), side.at, SEEK_SET);
    if (std::fread(drawn.data(), 1, drawn.size(), file_.get()) != drawn.size()) return false;
    paintSide(side.format, sheets.begin(side.format.onPaper()), std::move(drawn));
    return sheets.end(side.format.finishing);
}

}  // namespace platform::spooler
