// Metafiles: recorded drawing, read with every length checked.
#pragma once

#include <wingdi.h>

#include <cstring>
#include <optional>
#include <span>
#include <vector>

#include "draw/metafile_records.h"
#include "draw/objects.h"

namespace platform::draw {

struct Metafile : GraphicsObject {
    std::vector<BYTE> data;
    ENHMETAHEADER header = {};  // fields that an old file lacks are 0

    UINT type() const override { return OBJ_ENHMETAFILE; }
};

/// A file's header, when it is one of a metafile and tells a size that the file has.
std::optional<ENHMETAHEADER> readMetafileHeader(std::span<const BYTE> data);

/// Thrown where a record reaches over its end or holds what can't be.
struct Damaged {
    const char* what;
};

/// Where a record's fields start, and those after the box that tells what it covers.
inline constexpr std::size_t kBody = 8;
inline constexpr std::size_t kAfterBox = 24;

/// One record, its head included: offsets count as they do in the file's own fields.
class Record {
public:
    Record(Emr type, std::span<const BYTE> data) : type_(type), data_(data) {}

    Emr type() const { return type_; }
    std::size_t size() const { return data_.size(); }
    template <class Value>
    Value at(std::size_t offset) const {
        Value value;
        std::memcpy(&value, part(offset, sizeof value).data(), sizeof value);
        return value;
    }
    LONG number(std::size_t offset) const { return at<LONG>(offset); }
    std::span<const BYTE> part(std::size_t offset, std::size_t bytes) const {
        if (offset > data_.size() || bytes > data_.size() - offset) throw Damaged{"it reaches over its end"};
        return data_.subspan(offset, bytes);
    }
    template <class Value>
    std::vector<Value> list(std::size_t offset, std::size_t count) const {
        if (count > data_.size() / sizeof(Value)) throw Damaged{"it tells more entries than it holds"};
        std::vector<Value> values(count);
        const auto from = part(offset, count * sizeof(Value));
        if (count > 0) std::memcpy(values.data(), from.data(), from.size());
        return values;
    }

private:
    Emr type_;
    std::span<const BYTE> data_;
};

/// Plays the records into a context's rectangle. False when anything was damaged; what is sound is drawn, and
/// the debug output names each record that isn't.
bool playMetafile(HDC context, const Metafile& metafile, const RECT& area);

}  // namespace platform::draw
