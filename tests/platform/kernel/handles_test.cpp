/*
 * Checks that a handle leads to its object only when asked for as the kind it was made from, and
 * that removing it ends both the lookup and the count.
 */
#include "kernel/handles.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {
struct Pen : Object {
    int width = 1;
};
struct Door : Object {};
}  // namespace

TEST(Handles, NameObjectsOfOneKindUntilRemoved) {
    const HANDLE handle = handleFor<HANDLE>(std::make_shared<Pen>());
    // The value lies above 16 bits and still fits in 32.
    EXPECT_GT(reinterpret_cast<std::uintptr_t>(handle), 0xFFFFu);
    EXPECT_LT(reinterpret_cast<std::uintptr_t>(handle), 0x100000000u);
    ASSERT_TRUE(objectOf<Pen>(handle));
    EXPECT_FALSE(objectOf<Door>(handle));
    EXPECT_EQ(openObjects<Pen>(), 1u);
    EXPECT_TRUE(removeObject(reinterpret_cast<std::uintptr_t>(handle)));
    EXPECT_FALSE(objectOf<Pen>(handle));
    EXPECT_EQ(openObjects<Pen>(), 0u);
}
