/*
 * Checks that local and heap memory keep track of their blocks and refuse pointers that aren't
 * theirs.
 */
#include <windows.h>

#include <gtest/gtest.h>

#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;

TEST(Memory, CountsLiveBlocksAndRefusesWrongOnes) {
    useMachineFolder({});
    auto* const block = static_cast<char*>(LocalAlloc(LPTR, 10));
    EXPECT_EQ(block[9], 0);
    EXPECT_EQ(liveBlocks(), 1u);
    char onStack = 0;
    // LocalFree returns the pointer it could not free, and null on success.
    EXPECT_EQ(LocalFree(&onStack), &onStack);
    EXPECT_EQ(wrongFrees(), 1u);
    EXPECT_EQ(LocalFree(block), nullptr);
    EXPECT_EQ(liveBlocks(), 0u);
    // 2^40 bytes have to be refused with an error, not attempted.
    EXPECT_EQ(LocalAlloc(LPTR, SIZE_T(1) << 40), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_NOT_ENOUGH_MEMORY);

    const HANDLE heap = HeapCreate(0, 0, 0);
    void* const owned = HeapAlloc(heap, HEAP_ZERO_MEMORY, 8);
    // A block can be freed only through the heap it came from.
    EXPECT_FALSE(HeapFree(GetProcessHeap(), 0, owned));
    EXPECT_TRUE(HeapDestroy(heap));  // and its block with it
}
