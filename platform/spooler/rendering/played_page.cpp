#include "spooler/rendering/played_page.h"

#include "draw/metafile.h"

namespace platform::spooler {

Played playPage(HDC context, std::vector<BYTE> data, const RECT& area) {
    const auto header = draw::readMetafileHeader(data);
    if (!header) return Played::Unreadable;
    draw::Metafile page;
    page.header = *header;
    // Pictures may lie beside their frame, and are then placed by what they show. A page never is.
    page.header.rclBounds = {0, 0, -1, -1};
    data.resize(header->nBytes);
    page.data = std::move(data);
    return draw::playMetafile(context, page, area) ? Played::Whole : Played::Damaged;
}

}  // namespace platform::spooler
