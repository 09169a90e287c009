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

    int IAllocate(std::size_t size, int alignment);
    /// Alignment 0 keeps the one it has; size 0 frees.
    int IReallocate(std::size_t size, int alignment = 0);
    int IFree();
    int ILock(void** data);
    int IUnlock();
    int IIsUnlocked() const { return locks ? kLocked : 0; }
    int IValidate() const { return 0; }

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
    CMemoryBlock(std::size_t size, DWORD flags) { IAllocate(size, flags); }

    int IAllocate(std::size_t size, DWORD flags);
    int IFree() { return allocator.IFree(); }
    std::size_t GetSize() const { return allocator.size(); }
    /// Null when nothing is allocated.
    void* PLock();
    struct Piece {
        std::size_t size;
        void** place;
    };
    /// Locks, and tells where each piece begins when they lie one after another from the offset on.
    bool BLockAndPlace(void** first, std::size_t offset, std::initializer_list<Piece> pieces);
    int IResize(std::size_t size);
    bool BFill(BYTE value);
    /// Whether nobody holds it any more.
    bool BUnlock() { return allocator.IUnlock() == 0 && allocator.IIsUnlocked() == 0; }
    bool BIsValid() const { return allocator.hasStorage() && allocator.IValidate() == 0; }

private:
    CHeapAllocator allocator;
    DWORD flags = 0;
};
