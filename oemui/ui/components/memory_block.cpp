#include "components/memory_block.h"

#include <algorithm>
#include <cstring>
#include <new>

static std::align_val_t bytesOf(int alignment) {
    constexpr std::size_t kBytes[] = {1, 1, 2, 4, 8, 64};
    return std::align_val_t{std::max(kBytes[alignment], alignof(std::max_align_t))};
}

void CHeapAllocator::release() {
    if (storage) ::operator delete(storage, bytesOf(alignment));
    storage = nullptr;
    bytes = 0;
}

int CHeapAllocator::allocate(std::size_t size, int wanted) {
    if (storage) return kAllocated;
    if (wanted < 0 || wanted > 5) return kBadAlignment;
    alignment = wanted;
    if (size == 0) return 0;
    storage = ::operator new(size, bytesOf(alignment), std::nothrow);
    if (!storage) return kNoMemory;
    bytes = size;
    return 0;
}

int CHeapAllocator::reallocate(std::size_t size, int wanted) {
    if (locks) return kLocked;
    if (!storage) return allocate(size, wanted ? wanted : alignment);
    if (wanted && wanted != alignment) return kOtherAlignment;
    if (size == 0) return free();
    void* const larger = ::operator new(size, bytesOf(alignment), std::nothrow);
    if (!larger) return kNoMemory;
    std::memcpy(larger, storage, std::min(size, bytes));
    release();
    storage = larger;
    bytes = size;
    return 0;
}

int CHeapAllocator::free() {
    if (locks) return kLocked;
    if (!storage) return kNotAllocated;
    release();
    return 0;
}

int CHeapAllocator::lock(void** data) {
    if (!storage) return kNotAllocated;
    ++locks;
    *data = storage;
    return 0;
}

int CHeapAllocator::unlock() {
    if (!locks) return kNotLocked;
    --locks;
    return 0;
}

static int alignmentIn(DWORD flags) {
    switch (flags & 0x4E) {
        case CMemoryBlock::kAlign2:
            return 2;
        case CMemoryBlock::kAlign4:
            return 3;
        case CMemoryBlock::kAlign8:
            return 4;
        case CMemoryBlock::kAlign64:
            return 5;
        default:
            return 1;
    }
}

int CMemoryBlock::allocate(std::size_t size, DWORD wanted) {
    if (size == 0 || allocator.allocate(size, alignmentIn(wanted)) != 0) return kBlockRefused;
    flags = wanted;
    if (flags & kZeroFill) BFill(0);
    return 0;
}

void* CMemoryBlock::lock() {
    void* data = nullptr;
    allocator.lock(&data);
    return data;
}

bool CMemoryBlock::lockAndPlace(void** first, std::size_t offset, std::initializer_list<Piece> pieces) {
    auto* const data = static_cast<BYTE*>(lock());
    if (!data) return false;
    *first = data;
    for (const Piece& piece : pieces) {
        *piece.place = data + offset;
        offset += piece.size;
    }
    return true;
}

int CMemoryBlock::resize(std::size_t size) {
    if (size == 0) return kBlockRefused;
    if (!allocator.hasStorage()) return allocate(size, flags);
    if (allocator.isUnlocked() != 0) return kBlockIsLocked;
    const std::size_t before = GetSize();
    if (allocator.reallocate(size) != 0) return kBlockRefused;
    if (auto* const data = static_cast<BYTE*>(lock())) {
        if (size > before && (flags & kZeroFill)) std::memset(data + before, 0, size - before);
        unlock();
    }
    return 0;
}

bool CMemoryBlock::BFill(BYTE value) {
    void* const data = lock();
    if (!data) return false;
    std::memset(data, value, GetSize());
    unlock();
    return true;
}
