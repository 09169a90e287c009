// How the spooler fills callers' buffers: the records in front, behind them the texts and blocks they point
// to.
#pragma once

#include <winbase.h>
#include <winerror.h>

#include <cstring>
#include <new>
#include <string>
#include <vector>

#include "registry/store.h"

namespace platform::spooler {

/// The part of an answer behind the records. Without a place it only measures.
class AnswerTail {
public:
    AnswerTail(BYTE* start, std::size_t used) : start_(start), used_(used) {}

    LPWSTR text(std::u16string_view text) {
        auto* const place = reinterpret_cast<LPWSTR>(put(text.data(), text.size() * 2, 2));
        const WCHAR end = 0;
        put(&end, sizeof end, 1);
        return place;
    }
    /// Texts one after another, an empty one ends them; null for none.
    LPWSTR texts(const std::vector<std::u16string>& texts) {
        LPWSTR first = nullptr;
        for (const auto& one : texts) {
            const LPWSTR place = text(one);
            if (!first) first = place;
        }
        if (!texts.empty()) text(u"");
        return first;
    }
    BYTE* block(const std::vector<BYTE>& bytes) {
        return bytes.empty() ? nullptr : put(bytes.data(), bytes.size(), alignof(std::max_align_t));
    }
    std::size_t used() const { return used_; }

private:
    BYTE* put(const void* data, std::size_t bytes, std::size_t alignment) {
        used_ = (used_ + alignment - 1) / alignment * alignment;
        BYTE* const place = start_ ? start_ + used_ : nullptr;
        if (place && bytes != 0) std::memcpy(place, data, bytes);
        used_ += bytes;
        return place;
    }
    BYTE* start_;
    std::size_t used_;
};

/// Fills one record for each item with `fill(record, item, tail)`. Answers a system error code:
/// ERROR_INSUFFICIENT_BUFFER, with the needed size stored, when the buffer is too small.
template <class Record, class Items, class Fill>
DWORD answerRecords(const Items& items, LPBYTE buffer, DWORD bytes, LPDWORD needed, LPDWORD returned,
                    Fill fill) {
    if (!needed || (!buffer && bytes != 0)) return ERROR_INVALID_PARAMETER;
    if (returned) *returned = 0;
    const auto run = [&](BYTE* place) {
        AnswerTail tail(place, items.size() * sizeof(Record));
        std::size_t index = 0;
        for (const auto& item : items) {
            Record record{};
            fill(record, item, tail);
            if (place) std::memcpy(place + index++ * sizeof record, &record, sizeof record);
        }
        return tail.used();
    };
    const std::size_t size = run(nullptr);
    *needed = static_cast<DWORD>(size);
    if (size > bytes) return ERROR_INSUFFICIENT_BUFFER;
    if (buffer) run(buffer);
    if (returned) *returned = static_cast<DWORD>(items.size());
    return ERROR_SUCCESS;
}

/// What a call came to as a system error code, also when the store failed it.
template <class Call>
DWORD codeOf(Call call) {
    try {
        return call();
    } catch (const StoreError& error) {
        return error.code();
    } catch (const std::bad_alloc&) {
        return ERROR_NOT_ENOUGH_MEMORY;
    }
}

/// The answer of calls that say TRUE or FALSE and leave the reason as the last error.
template <class Call>
BOOL answer(Call call) {
    const DWORD error = codeOf(call);
    if (error != ERROR_SUCCESS) SetLastError(error);
    return error == ERROR_SUCCESS;
}

}  // namespace platform::spooler
