// Copies of files that appear under their names at once and whole.
#pragma once

#include <filesystem>
#include <system_error>

namespace platform {

/// What a copy is called until it is complete: the target's name, this, and something that nobody can
/// foresee.
inline constexpr char kPartialEnding[] = ".new-";
std::filesystem::path partialNameOf(const std::filesystem::path& target);

/// A copy that lies whole beside its target and has yet to take its name. It goes with the object, or at the
/// next start of any program, if this one is ended before.
class WaitingCopy {
public:
    WaitingCopy(const std::filesystem::path& from, std::filesystem::path to, std::filesystem::perms rights);
    ~WaitingCopy();
    WaitingCopy(const WaitingCopy&) = delete;
    WaitingCopy& operator=(const WaitingCopy&) = delete;

    /// Why there is none.
    std::error_code error() const { return error_; }
    /// Replaces what is there.
    std::error_code takePlace();

private:
    const std::filesystem::path target_, partial_, note_;
    std::error_code error_;
};

/// Replaces what is there. Nothing of a copy stays that couldn't be finished.
std::error_code copyFile(const std::filesystem::path& from, const std::filesystem::path& to,
                         std::filesystem::perms rights);

}  // namespace platform
