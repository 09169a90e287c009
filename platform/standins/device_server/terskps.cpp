// Would carry calls to a server in a process of its own.
#include "served_classes.h"

std::span<const ServedClass> servedClasses() {
    return {};
}
