// Blocks of memory. Every block is known by its address, so that leaks and wrong frees show.
#include <windows.h>

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <unordered_map>

#include "kernel/handles.h"
#include "kernel/machine.h"
#include "kernel/memory.h"

using namespace platform;

namespace {

constexpr SIZE_T kLargestBlock = 0x7FFFFFFF;  // the address space of the programs that the platform plays

/// Blocks with one owner. Addresses of other allocators are refused.
class BlockTable {
public:
    ~BlockTable() {
        for (const auto& [address, block] : blocks_) std::free(address);
    }
    void* allocate(SIZE_T size, bool zeroed) {
        if (size > kLargestBlock) return nullptr;
        void* const address = zeroed ? std::calloc(1, size ? size : 1) : std::malloc(size ? size : 1);
        if (!address) return nullptr;
        std::lock_guard guard(lock_);
        blocks_[address] = {size, generation_};
        return address;
    }
    bool release(void* address) {
        {
            std::lock_guard guard(lock_);
            if (blocks_.erase(address) == 0) return false;
        }
        std::free(address);
        return true;
    }
    std::size_t countNew() {
        std::lock_guard guard(lock_);
        std::size_t count = 0;
        for (const auto& [address, block] : blocks_) count += block.generation == generation_;
        return count;
    }
    void forgetOld() {
        std::lock_guard guard(lock_);
        ++generation_;
    }

private:
    struct Block {
        SIZE_T size;
        unsigned generation;  // of the machine: blocks of an earlier one are no leak of this one
    };
    std::mutex lock_;
    std::unordered_map<void*, Block> blocks_;
    unsigned generation_ = 0;
};

struct Heap : Object {
    BlockTable blocks;
};

BlockTable& localBlocks() {
    static auto* const one = new BlockTable;
    return *one;
}
std::atomic<std::size_t> refused = 0;

const bool registered = onReset([] {
    localBlocks().forgetOld();
    refused = 0;
});

void* orOutOfMemory(void* address) {
    if (!address) SetLastError(ERROR_NOT_ENOUGH_MEMORY);
    return address;
}

std::shared_ptr<Heap> heapOf(HANDLE handle) {
    auto heap = objectOf<Heap>(handle);
    if (!heap) SetLastError(ERROR_INVALID_HANDLE);
    return heap;
}

}  // namespace

std::size_t platform::liveBlocks() {
    return localBlocks().countNew();
}
std::size_t platform::wrongFrees() {
    return refused;
}

HLOCAL LocalAlloc(UINT flags, SIZE_T bytes) {
    return orOutOfMemory(localBlocks().allocate(bytes, (flags & LMEM_ZEROINIT) != 0));
}

HLOCAL LocalFree(HLOCAL memory) {
    if (!memory || localBlocks().release(memory)) return nullptr;
    ++refused;
    SetLastError(ERROR_INVALID_HANDLE);
    return memory;
}

HANDLE GetProcessHeap() {
    static const HANDLE heap = handleFor<HANDLE>(std::make_shared<Heap>());
    return heap;
}

HANDLE HeapCreate(DWORD, SIZE_T, SIZE_T) {
    return handleFor<HANDLE>(std::make_shared<Heap>());
}

BOOL HeapDestroy(HANDLE heap) {
    if (heap == GetProcessHeap() || !heapOf(heap)) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    removeObject(reinterpret_cast<std::uintptr_t>(heap));
    return TRUE;
}

LPVOID HeapAlloc(HANDLE heap, DWORD flags, SIZE_T bytes) {
    const auto owner = heapOf(heap);
    return owner ? orOutOfMemory(owner->blocks.allocate(bytes, (flags & HEAP_ZERO_MEMORY) != 0)) : nullptr;
}

BOOL HeapFree(HANDLE heap, DWORD, LPVOID memory) {
    const auto owner = heapOf(heap);
    if (!owner) return FALSE;
    if (!memory || owner->blocks.release(memory)) return TRUE;
    return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
}
