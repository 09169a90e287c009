// Sized blocks of memory that are locked while somebody uses them. The loader of the maker's components keeps
// its paths in them; nothing else needs them.
#pragma once

#include <windows.h>
#include <initializer_list>
#include <memory>

/// 0 is success.
enum AllocatorError : int {
    kBlockRefused = -100,  // bad size, storage exists already, or no memory
    kBlockIsLocked = -102,
    kLibraryStays = -2801,
    kNotLocked = -2901,
    kLocked = -2902,
    kAllocated = -2903,
    kNotAllocated = -2904,
    kBadAlignment = -2905,
    kOtherAlignment = -2906,
    kNoMemory = -2907,
};

/// One piece of storage with a count of its users. Alignments are codes: 1 byte, 2, 4, 8 and, with 5, 64.
class CHeapAllocator {
public:
    CHeapAllocator() = default;
    ~CHeapAllocator() { release(); }
    CHeapAllocator(const CHeapAllocator&) = delete;
    CHeapAllocator& operator=(const CHeapAllocator&) = delete;

    int allocate(std::size_t size, int alignment);
    /// Alignment 0 keeps the one it has; size 0 frees.
    int reallocate(std::size_t size, int alignment = 0);
    int free();
    int lock(void** data);
    int unlock();
    int isUnlocked() const { return locks ? kLocked : 0; }
    int validate() const { return 0; }

    bool hasStorage() const { return storage != nullptr; }
    std::size_t size() const { return bytes; }

private:
    void release();

    void* storage = nullptr;
    std::size_t bytes = 0;
    int alignment = 0;
    int locks = 0;
};

class CMemoryBlock {
public:
    static constexpr DWORD kZeroFill = 0x01;
    static constexpr DWORD kAlign2 = 0x02, kAlign4 = 0x04, kAlign8 = 0x08, kAlign64 = 0x40;

    CMemoryBlock() = default;
    CMemoryBlock(std::size_t size, DWORD flags) { allocate(size, flags); }

    int allocate(std::size_t size, DWORD flags);
    int free() { return allocator.free(); }
    std::size_t GetSize() const { return allocator.size(); }
    /// Null when nothing is allocated.
    void* lock();
    struct Piece {
        std::size_t size;
        void** place;
    };
    /// Locks, and tells where each piece begins when they lie one after another from the offset on.
    bool lockAndPlace(void** first, std::size_t offset, std::initializer_list<Piece> pieces);
    int resize(std::size_t size);
    bool BFill(BYTE value);
    /// Whether nobody holds it any more.
    bool unlock() { return allocator.unlock() == 0 && allocator.isUnlocked() == 0; }
    bool isValid() const { return allocator.hasStorage() && allocator.validate() == 0; }

private:
    CHeapAllocator allocator;
    DWORD flags = 0;
};
