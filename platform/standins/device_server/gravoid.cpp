// Its object only tells that the server is there.
#include "bidi_server.h"
#include "served_classes.h"

namespace {
class ObjectServer final : public Served<IUnknown, IID_IZVBidiObjectServer> {};
constexpr ServedClass kClasses[] = {{CLSID_ZVBidiObjectServer, createObject<ObjectServer>}};
}  // namespace

std::span<const ServedClass> servedClasses() {
    return kClasses;
}
