// Playing recorded pages.
#pragma once

#include <wingdi.h>

#include <vector>

namespace platform::spooler {

enum class Played { Whole, Damaged, Unreadable };
/// The page's printable area fills the rectangle, whatever is drawn on it.
Played playPage(HDC context, std::vector<BYTE> metafile, const RECT& area);

/// White letters stay, which lie on something dark.
void printTextInBlack(std::vector<BYTE>& metafile);

}  // namespace platform::spooler
