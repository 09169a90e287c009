/*
 * Counts the Unattended objects alive on each thread, so nested ones hold until the outermost
 * ends.
 */
#include "window/unattended.h"

namespace platform::window {

namespace {

thread_local int unattended = 0;

}  // namespace

Unattended::Unattended() {
    ++unattended;
}
Unattended::~Unattended() {
    --unattended;
}
bool isUnattended() {
    return unattended > 0;
}

}  // namespace platform::window
