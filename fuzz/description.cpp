// Any text as a printer's description: an error or a description whose choices can be made and resolved.
#include "drivercore/description.h"

#include <cstdlib>
#include <stdexcept>

#include "drivercore/options.h"

using namespace platform::drivercore;

// Input that the parser rejects is a normal outcome and ends the run with 0. Only
// std::runtime_error counts as a rejection; another exception leaves the function and ends the
// fuzzer.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    // An include is answered from the same input, 16 bytes for each character of its name: "abc"
    // gives the first 48 bytes, or fewer when the input is shorter.
    const auto include = [&](const std::string& name) {
        return std::string(text.substr(0, name.size() * 16));
    };
    std::shared_ptr<const Description> description;
    try {
        description = std::make_shared<const Description>(parseDescription(text, "input", include));
    } catch (const std::runtime_error&) {
        return 0;
    }
    Choices choices(description);
    // Takes the last option of each feature, index 2 of three, and leaves it to resolve() to
    // settle combinations that exclude each other.
    for (std::size_t i = 0; i < description->features.size(); ++i)
        choices.choose(static_cast<int>(i), static_cast<int>(description->features[i].options.size()) - 1);
    choices.resolve();
    for (std::size_t i = 0; i < description->features.size(); ++i)
        if (choices.chosen(static_cast<int>(i)) < 0) std::abort();
    return 0;
}
