// The watermarks that people choose from: those that the driver brings, and their own. They lie with the
// printer, for everybody. Who may not write there has own ones beside them.
#pragma once

#include "rules/ui_context.h"

struct PoolValue;

/// The settings' record is packed; by itself it must lie where its texts can be read.
struct alignas(4) Watermark : WatermarkRecord {};

class WatermarkPool {
public:
    /// With the one that prints nothing, which always has the first place.
    static constexpr std::size_t kMost = 31;
    static constexpr std::size_t kNone = 0;

    struct Entry {
        Watermark watermark{};
        bool isOwn = true;  // this user may change it
        std::optional<Watermark> stored{};
    };

    explicit WatermarkPool(const CZVUiContext& sheet) : sheet(sheet) {}

    /// Read when somebody asks first.
    const std::vector<Entry>& entries();
    /// Other programs may have made, changed or deleted some. What isn't saved here stays; places change.
    void readAgain();
    /// The place of the one that has the name, in exactly these letters. Any language's name for a watermark
    /// that the driver brings will do.
    std::optional<std::size_t> find(std::u16string_view name);
    bool isFull() { return entries().size() >= kMost; }

    /// Its place. Another name is found for one that is taken.
    std::size_t add(const Watermark& watermark);
    void change(std::size_t place, const Watermark& watermark);
    void remove(std::size_t place);

    /// Adds what the driver brings and the printer lacks.
    void addBuiltIns();
    /// Whether there is something to save.
    bool hasChanged() const;
    /// What others stored meanwhile stays. False when it can't be written; then all is as it was.
    bool save();

private:
    void read();
    void take(std::span<const PoolValue> values, bool isOwn);
    bool isChanged(const Entry& entry) const;
    std::u16string freeName(std::u16string_view wanted, const Entry* but) const;
    Watermark builtIn(int text) const;

    const CZVUiContext& sheet;
    std::vector<Entry> all;
    std::vector<std::u16string> removed;  // by the names under which they lie there
    bool isPerUser = false;
};

/// The one in that place is printed across the pages from now on.
void putWatermark(CZVUiContext& sheet, std::size_t place);
/// And what doesn't go with it gives way.
void chooseWatermark(CZVUiContext& sheet, std::size_t place);
std::size_t chosenWatermark(const CZVUiContext& sheet);

/// As the sheet opens: one that isn't among them any more isn't printed.
void dropUnknownWatermark(CZVUiContext& sheet);
/// While the printer is set up. A built-in one looks as the printer's first settings say.
void setUpWatermarks(const CZVUiContext& sheet);
