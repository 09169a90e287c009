/*
 * Plays a recorded page into a rectangle of a device context, and turns a recording's text black
 * by walking its records in place.
 */
#include "spooler/rendering/played_page.h"

#include <cstring>

#include "draw/metafile.h"
#include "draw/metafile_records.h"

namespace platform::spooler {

Played playPage(HDC context, std::vector<BYTE> data, const RECT& area) {
    const auto header = draw::readMetafileHeader(data);
    if (!header) return Played::Unreadable;
    draw::Metafile page;
    page.header = *header;
    // Pictures may lie beside their frame, and are then placed by what they show. A page never is.
    page.header.rclBounds = {0, 0, -1, -1};
    // Makes the buffer as long as the header says: a longer one loses its tail, a shorter one is
    // filled up with zeros.
    data.resize(header->nBytes);
    page.data = std::move(data);
    return draw::playMetafile(context, page, area) ? Played::Whole : Played::Damaged;
}

void printTextInBlack(std::vector<BYTE>& metafile) {
    struct Record {
        DWORD type, bytes, colour;
    } record{};
    constexpr COLORREF kWhite = RGB(255, 255, 255), kBlack = RGB(0, 0, 0);
    for (std::size_t at = 0; metafile.size() - at >= sizeof record; at += record.bytes) {
        std::memcpy(&record, metafile.data() + at, sizeof record);
        if (record.type == static_cast<DWORD>(draw::Emr::SetTextColor) && record.colour != kWhite)
            std::memcpy(metafile.data() + at + offsetof(Record, colour), &kBlack, sizeof kBlack);
        // The size leads to the next record: zero would loop forever, and one past the end would
        // wrap the unsigned subtraction in the loop's condition.
        if (record.bytes < sizeof(DWORD) * 2 || record.bytes > metafile.size() - at) return;
    }
}

}  // namespace platform::spooler
