// Plays a metafile's records with the same calls that recorded them.
#pragma once

#include "draw/context.h"
#include "draw/metafile.h"

namespace platform::draw {

/// How large a metafile's picture is.
QSizeF inchesOf(const ENHMETAHEADER& header);

// Handlers read a record's fields at fixed byte offsets and then either call a drawing function on
// dc_ or change context_ directly. They report bad content by throwing Damaged.
class Player {
public:
    Player(HDC handle, Context& context, const Metafile& metafile, const RECT& area);
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    /// All records; false when one was damaged.
    bool play();

private:
    using Play = void (Player::*)(const Record&);
    // Several record types can share one handler. Such a handler looks at record.type() again to
    // tell them apart.
    struct Entry {
        Emr type;
        Play play;
    };
    static const Entry kEntries[];
    static Play entryFor(Emr type);

    void points(const Record&);
    void pointsInFigures(const Record&);
    void drawnPoints(const Record&);
    void boxes(const Record&);
    void lines(const Record&);
    void regions(const Record&);
    void coordinates(const Record&);
    void scaled(const Record&);
    void modes(const Record&);
    void states(const Record&);
    void clips(const Record&);
    void paths(const Record&);
    void objects(const Record&);
    void pens(const Record&);
    void brushes(const Record&);
    void fonts(const Record&);
    void palettes(const Record&);
    void texts(const Record&);
    void severalTexts(const Record&);
    void smallText(const Record&);
    void dibits(const Record&);
    void transfers(const Record&);
    void blends(const Record&);
    void slanted(const Record&);
    void gradients(const Record&);

    // With small set, the points are pairs of 16-bit numbers, 4 bytes each instead of 8, and come
    // back widened.
    std::vector<POINT> pointsAt(const Record&, std::size_t offset, std::size_t count, bool small) const;
    QRegion regionAt(const Record&, std::size_t offset, std::size_t bytes) const;
    void text(const Record&, std::size_t offset, bool wide);
    void show(const TextRecord&);
    // Needed after state.clip or state.limit was changed directly, because no drawing call has
    // then told the recorder about it.
    void recordClip();
    /// The picture that four of a record's fields tell: where its description and its pixels lie.
    std::optional<QImage> pictureAt(const Record&, std::size_t places, std::size_t usage);
    void transferWithout(const RECT& area, DWORD operation);
    // Number 0 is refused like one beyond the table; a null object empties the slot.
    void keep(DWORD number, std::shared_ptr<GraphicsObject> object);
    // Gives null for a number outside the table and for an emptied slot, so callers must check.
    std::shared_ptr<GraphicsObject> object(DWORD number) const;

    HDC dc_;
    Context& context_;
    const Metafile& metafile_;
    // Indexed by the metafile's own numbers. Ownership is shared, so emptying a slot drops only
    // this table's hold on the object.
    std::vector<std::shared_ptr<GraphicsObject>> objects_;
    State outside_;
    bool smoothOutside_;
    std::size_t savedOutside_;
};

}  // namespace platform::draw
