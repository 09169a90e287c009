// Tests choose which classes exist and which identifiers come next, and see whether apartments are balanced.
#pragma once

#include "com/classes.h"

namespace platform::testing {

using platform::openApartments;
using platform::registerClass;
using platform::seedGuids;

}  // namespace platform::testing
