// The machine's one store of settings: keys with values, in an SQLite file. The registry shows it to callers,
// and the spooler keeps its printers and their data in it. Names match in any case; everything comes back in
// the order it was first stored in.
#pragma once

#include <winnt.h>

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace platform {

/// The store can't be read or written: the message names the file and says why. Every function here may
/// throw it; calls of the published interface catch it and fail with its code.
class StoreError : public std::runtime_error {
public:
    StoreError(const std::string& what, DWORD code) : std::runtime_error(what), code_(code) {}
    DWORD code() const { return code_; }

private:
    DWORD code_;
};

/// A key of the store; 0 is none. Numbers are never given out twice, so a deleted key stays deleted.
using StoreKey = std::int64_t;
inline constexpr StoreKey kMachineKey = 1;  // HKEY_LOCAL_MACHINE
inline constexpr StoreKey kUsersKey = 2;    // HKEY_USERS
inline constexpr std::u16string_view kPrintersPath = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers";

struct StoredValue {
    std::u16string name;  // empty: the key's default value
    DWORD type = REG_NONE;
    std::vector<BYTE> data;
};

/// Paths are names with backslashes between them; several in a row count as one.
StoreKey findKey(StoreKey from, std::u16string_view path);
StoreKey makeKey(StoreKey from, std::u16string_view path, bool* created = nullptr);
bool keyExists(StoreKey key);
/// Removes the key with all its values and everything below it.
void removeKey(StoreKey key);
std::optional<std::u16string> keyAt(StoreKey parent, std::size_t index);
std::vector<std::u16string> keysOf(StoreKey parent);

std::optional<StoredValue> findValue(StoreKey key, std::u16string_view name);
std::optional<StoredValue> valueAt(StoreKey key, std::size_t index);
std::vector<StoredValue> valuesOf(StoreKey key);
/// False when the key is gone.
bool putValue(StoreKey key, const StoredValue& value);
bool removeValue(StoreKey key, std::u16string_view name);

/// The whole store, and another in place of it: for copies of a machine.
std::vector<BYTE> storeImage();
void useStoreImage(const std::vector<BYTE>& image);

/// Several questions at once: other processes are asked whether they changed anything before the first, not
/// before each. The calling thread holds the store meanwhile, so it must be short.
class StoreReading {
public:
    StoreReading();
    ~StoreReading();
    StoreReading(const StoreReading&) = delete;
    StoreReading& operator=(const StoreReading&) = delete;

private:
    bool isOutermost_ = false;
};

/// Several changes as one: all of them happen at commit(), or none. The calling thread holds the store
/// meanwhile.
class StoreChange {
public:
    StoreChange();
    ~StoreChange();
    StoreChange(const StoreChange&) = delete;
    StoreChange& operator=(const StoreChange&) = delete;
    void commit();

private:
    bool committed_ = false;
};

/// The first settings of a new machine, which nobody else uses yet: they are made in memory, and keep()
/// stores them all at once. What isn't kept is forgotten.
class StoreDraft {
public:
    StoreDraft();
    ~StoreDraft();
    StoreDraft(const StoreDraft&) = delete;
    StoreDraft& operator=(const StoreDraft&) = delete;
    void keep();

private:
    struct File;
    std::unique_ptr<File> file_;
};

/// While many changes come in a row. Each is kept as always when the program is killed, but they are written
/// into the store's own file together at the end, so that a busy disk is waited for only once.
class ManyStoreChanges {
public:
    ManyStoreChanges();
    ~ManyStoreChanges();
    ManyStoreChanges(const ManyStoreChanges&) = delete;
    ManyStoreChanges& operator=(const ManyStoreChanges&) = delete;
};

/// A text as the registry keeps it, with the NUL that ends it; and back, up to the first NUL.
StoredValue textValue(std::u16string_view name, std::u16string_view text, DWORD type = REG_SZ);
StoredValue numberValue(std::u16string_view name, DWORD number);
std::u16string textOf(const StoredValue& value);
std::optional<DWORD> numberOf(const StoredValue& value);

}  // namespace platform
