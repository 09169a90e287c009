/*
 * Keeps a tree of keys and their values in two SQLite tables, behind one recursive lock and one
 * shared connection that opens on first use. Query objects take the lock, bind a cached prepared
 * statement, and reset it at the end. Paths, keys and values already read are remembered; local
 * changes drop what they touch, and SQLite's data version tells when another process has
 * committed. A change runs as a transaction, or as a savepoint within one, and a reading asks
 * about other processes once. A draft puts a connection in memory in place of the current one
 * until it is kept or dropped.
 */
#include "registry/store.h"

#include <sqlite3.h>
#include <winerror.h>

#include <cstring>
#include <mutex>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform {
namespace {

constexpr DWORD kDamaged = 1015;  // ERROR_REGISTRY_CORRUPT
constexpr std::size_t kMostKnownPaths = 4096;
constexpr DWORD kNoAccess = 1016;  // ERROR_REGISTRY_IO_FAILED

// Raise it with each change of the tables, and bring older files up to it.
constexpr int kVersion = 1;  // 0: before versions were noted
// A key's number and a value's place are never used again: so the order of storing stays.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS keys(
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        parent INTEGER REFERENCES keys(id) ON DELETE CASCADE,
        name TEXT NOT NULL, folded TEXT NOT NULL, UNIQUE(parent, folded));
    CREATE TABLE IF NOT EXISTS entries(
        place INTEGER PRIMARY KEY AUTOINCREMENT,
        key INTEGER NOT NULL REFERENCES keys(id) ON DELETE CASCADE,
        name TEXT NOT NULL, folded TEXT NOT NULL, type INTEGER NOT NULL, data BLOB NOT NULL, UNIQUE(key, folded));
)";
// The numbers match kMachineKey and kUsersKey. A second run is ignored because of the id: the
// UNIQUE rule wouldn't stop it, since SQLite takes each NULL parent as different.
constexpr char kRoots[] = R"(
    INSERT OR IGNORE INTO keys(id, parent, name, folded)
        VALUES(1, NULL, 'HKEY_LOCAL_MACHINE', 'hkey_local_machine'), (2, NULL, 'HKEY_USERS', 'hkey_users');
)";

/// The open file and its statements.
class Connection {
public:
    explicit Connection(bool inMemory) : inMemory_(inMemory) {
        std::filesystem::path file = ":memory:";
        if (!inMemory) {
            std::error_code error;
            std::filesystem::create_directories(machineFolder(), error);
            file = machineFolder() / "store.db";
        }
        name_ = file.string();
        try {
            check(sqlite3_open(name_.c_str(), &database_));
            // Waits up to ten seconds for another process's lock before a statement fails as busy.
            sqlite3_busy_timeout(database_, 10'000);
            // Off by default in SQLite and set for each connection. Without it removeKey() would
            // leave behind what lay below the key.
            run("PRAGMA foreign_keys = ON");
            run("PRAGMA recursive_triggers = ON");
            if (!inMemory) run("PRAGMA journal_mode = WAL");
            run("PRAGMA synchronous = NORMAL");
            // Takes the write lock first, so that two processes opening a new store set it up one
            // after the other, and a failure leaves no half-made tables.
            run("BEGIN IMMEDIATE");
            if (version() > kVersion) refuseVersion();
            run(kTables);
            checkColumns();
            run(kRoots);
            if (version() != kVersion) run(("PRAGMA user_version = " + std::to_string(kVersion)).c_str());
            run("COMMIT");
        } catch (...) {
            // The destructor doesn't run when a constructor throws.
            close();
            throw;
        }
    }
    ~Connection() { close(); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // Finds statements by the address of their text, not its content: pass only literals, which
    // live as long as the program. Each has one statement, so two Query objects with the same
    // literal must not be at work one inside the other.
    sqlite3_stmt* statement(const char* text) {
        sqlite3_stmt*& found = statements_[text];
        if (!found)
            check(sqlite3_prepare_v3(database_, text, -1, SQLITE_PREPARE_PERSISTENT, &found, nullptr));
        return found;
    }
    void run(const char* text) { check(sqlite3_exec(database_, text, nullptr, nullptr, nullptr)); }
    void check(int result) {
        if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
        const bool damaged = result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
        throw StoreError(name_ + (damaged ? " is damaged (" : " can't be used (") +
                             sqlite3_errmsg(database_) +
                             (damaged ? "). Move it away to start with an empty store." : ")."),
                         damaged                 ? kDamaged
                         : result == SQLITE_FULL ? ERROR_DISK_FULL
                                                 : kNoAccess);
    }
    std::vector<BYTE> image() {
        sqlite3_int64 bytes = 0;
        const std::unique_ptr<unsigned char, void (*)(void*)> copy(
            sqlite3_serialize(database_, "main", &bytes, 0), sqlite3_free);
        return {copy.get(), copy.get() + (copy ? bytes : 0)};
    }
    void use(const std::vector<BYTE>& image) {
        const auto size = static_cast<sqlite3_int64>(image.size());
        auto* const copy = static_cast<unsigned char*>(sqlite3_malloc64(image.size()));
        std::memcpy(copy, image.data(), image.size());
        // SQLite lets go of the file here and goes on with the image in memory. It owns the copy
        // from this call on, also when the call fails.
        check(sqlite3_deserialize(database_, "main", copy, size, size,
                                  SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE));
        knownPaths.clear();
        forget();
    }
    /// Takes over what the other one holds, wholly or not at all.
    void copyFrom(const Connection& other) {
        sqlite3_backup* const copy = sqlite3_backup_init(database_, "main", other.database_, "main");
        if (copy) sqlite3_backup_step(copy, -1);
        check(copy ? sqlite3_backup_finish(copy) : sqlite3_errcode(database_));
    }
    int changes() const { return sqlite3_changes(database_); }
    std::int64_t lastRow() const { return sqlite3_last_insert_rowid(database_); }

    /// What was read and still holds. Sheets ask for the same values many times.
    struct Known {
        std::unordered_set<StoreKey> keys;
        std::unordered_map<StoreKey, std::vector<StoredValue>> values;
    };
    Known& known() {
        if (isCurrent) return known_;
        // Asked before anything is read, so a change that another process makes in between shows
        // as a new number next time.
        const int now = inMemory_ ? 0 : changesOfOthers();
        if (now != knownSince_) forget();
        knownSince_ = now;
        isCurrent = isBeingRead || depth > 0;
        return known_;
    }
    void forget() { known_ = {}; }
    void forgetValues(StoreKey key) { known_.values.erase(key); }

    int depth = 0;             // of changes within changes
    bool isBeingRead = false;  // by a StoreReading
    bool isCurrent = false;    // for the reading or change at work, what others do from now on comes later
    // Spelled as the caller gave them, so one key may be here under several paths. An entry is a
    // hint that findKey() confirms.
    std::unordered_map<StoreKey, std::unordered_map<std::u16string, StoreKey>> knownPaths;  // by their start

private:
    int version() { return numberOf("PRAGMA user_version"); }
    /// Another number after each change that another process made.
    int changesOfOthers() { return numberOf("PRAGMA data_version"); }
    int numberOf(const char* pragma) {
        sqlite3_stmt* const query = statement(pragma);
        const int found = sqlite3_step(query) == SQLITE_ROW ? sqlite3_column_int(query, 0) : 0;
        // Without this the next call would step past the only row and return 0.
        sqlite3_reset(query);
        return found;
    }
    /// Tables of this name may have come from elsewhere.
    void checkColumns() {
        // Preparing is enough to resolve the columns; nothing is run. CREATE TABLE IF NOT EXISTS
        // leaves an existing table as it is, so a missing column shows up here as SQLITE_ERROR.
        for (const char* const columns : {"SELECT id, parent, name, folded FROM keys",
                                          "SELECT place, key, name, folded, type, data FROM entries"}) {
            sqlite3_stmt* query = nullptr;
            const int result = sqlite3_prepare_v2(database_, columns, -1, &query, nullptr);
            sqlite3_finalize(query);
            if (result == SQLITE_ERROR) refuseVersion();
            check(result);
        }
    }
    [[noreturn]] void refuseVersion() const {
        throw StoreError(name_ +
                             " was written by another version of this program. Use that one, or move the "
                             "file away to start with an empty store.",
                         kNoAccess);
    }
    void close() {
        // SQLite refuses to close a connection that still has statements.
        for (const auto& [text, statement] : statements_) sqlite3_finalize(statement);
        sqlite3_close(database_);
    }

    const bool inMemory_;
    std::string name_;
    Known known_;
    int knownSince_ = 0;  // how others' changes were counted then
    sqlite3* database_ = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

struct Store {
    // Recursive because the functions lock it again while they hold it: findKey() calls
    // keyExists(), which runs a Query.
    std::recursive_mutex lock;
    std::unique_ptr<Connection> connection;

    Connection& open() {
        if (!connection) connection = std::make_unique<Connection>(storeInMemory());
        return *connection;
    }
};

Store& store() {
    static auto* const one = new Store;  // threads may still ask while the process ends
    return *one;
}

const bool registered = onReset([] {
    std::lock_guard guard(store().lock);
    store().connection.reset();
});

/// One run of a prepared statement; holds the store until it goes.
class Query {
public:
    template <class... Values>
    explicit Query(const char* text, const Values&... values)
        : guard_(store().lock), connection_(store().open()), statement_(connection_.statement(text)) {
        int index = 0;
        (bind(++index, values), ...);
    }
    ~Query() { sqlite3_reset(statement_); }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    bool next() {
        const int result = sqlite3_step(statement_);
        connection_.check(result);
        return result == SQLITE_ROW;
    }
    /// Runs to the end; how many rows it changed.
    int change() {
        while (next()) {
        }
        // Counts the rows of the statement itself, not those removed by ON DELETE CASCADE.
        return connection_.changes();
    }
    std::int64_t number(int column) { return sqlite3_column_int64(statement_, column); }
    std::u16string text(int column) {
        // This call comes first because it turns the text into UTF-16, and the byte count after it
        // is of that form.
        const auto* const units = static_cast<const char16_t*>(sqlite3_column_text16(statement_, column));
        return units ? std::u16string(
                           units, static_cast<std::size_t>(sqlite3_column_bytes16(statement_, column)) / 2)
                     : std::u16string();
    }
    std::vector<BYTE> bytes(int column) {
        const auto* const data = static_cast<const BYTE*>(sqlite3_column_blob(statement_, column));
        return data ? std::vector<BYTE>(data, data + sqlite3_column_bytes(statement_, column))
                    : std::vector<BYTE>();
    }
    std::int64_t lastRow() const { return connection_.lastRow(); }

private:
    void bind(int index, std::int64_t value) {
        connection_.check(sqlite3_bind_int64(statement_, index, value));
    }
    void bind(int index, std::u16string_view value) {
        // A null pointer would bind NULL, which the NOT NULL columns refuse. A key's default value
        // has an empty name, so an empty view must become empty text.
        const char16_t* const text = value.data() ? value.data() : u"";
        // SQLite makes its own copy: temporaries such as foldCase(name) are gone before the query
        // runs.
        connection_.check(sqlite3_bind_text16(statement_, index, text, static_cast<int>(value.size() * 2),
                                              SQLITE_TRANSIENT));
    }
    void bind(int index, const std::vector<BYTE>& value) {
        const BYTE* const data = value.empty() ? reinterpret_cast<const BYTE*>("") : value.data();
        connection_.check(
            sqlite3_bind_blob(statement_, index, data, static_cast<int>(value.size()), SQLITE_TRANSIENT));
    }

    // First of the members, so the lock is taken before the connection is opened and let go after
    // the reset.
    std::unique_lock<std::recursive_mutex> guard_;
    Connection& connection_;
    sqlite3_stmt* statement_;
};

StoreKey childOf(StoreKey parent, std::u16string_view name) {
    Query query("SELECT id FROM keys WHERE parent = ? AND folded = ?", parent, foldCase(name));
    return query.next() ? query.number(0) : 0;
}

/// The next name of a path, taken off its front.
std::u16string_view takeName(std::u16string_view& path) {
    // For "\A\\B" successive calls give "A", "B", then an empty name, which ends the callers'
    // loops. The minimum covers a rest of nothing but backslashes.
    path.remove_prefix(std::min(path.find_first_not_of(u'\\'), path.size()));
    const std::u16string_view name = path.substr(0, path.find(u'\\'));
    path.remove_prefix(name.size());
    return name;
}

}  // namespace

std::vector<BYTE> storeImage() {
    std::lock_guard guard(store().lock);
    return store().open().image();
}
void useStoreImage(const std::vector<BYTE>& image) {
    std::lock_guard guard(store().lock);
    store().open().use(image);
}

StoreKey findKey(StoreKey from, std::u16string_view path) {
    std::lock_guard guard(store().lock);
    auto& known = store().open().knownPaths[from];
    const std::u16string whole(path);
    // Numbers aren't reused, so a key that is still there is still the one at this path.
    if (const auto found = known.find(whole); found != known.end() && keyExists(found->second))
        return found->second;
    StoreKey key = keyExists(from) ? from : 0;
    for (std::u16string_view name = takeName(path); key != 0 && !name.empty(); name = takeName(path))
        key = childOf(key, name);
    if (known.size() >= kMostKnownPaths) known.clear();
    // Paths that lead nowhere aren't remembered, so a key made later is found.
    if (key != 0) known[whole] = key;
    return key;
}

StoreKey makeKey(StoreKey from, std::u16string_view path, bool* created) {
    if (created) *created = false;
    if (const StoreKey there = findKey(from, path)) return there;
    // The path is walked again from here: another process may have made some of it before the
    // write lock was taken.
    StoreChange change;
    StoreKey key = from;
    for (std::u16string_view name = takeName(path); !name.empty(); name = takeName(path)) {
        if (const StoreKey child = childOf(key, name)) {
            key = child;
            continue;
        }
        // Inserts nothing when the parent is gone; the return below then leaves the change
        // uncommitted, and it is rolled back. With A present, the path A\B\C inserts B and C.
        Query insert("INSERT INTO keys(parent, name, folded) SELECT id, ?2, ?3 FROM keys WHERE id = ?1", key,
                     name, foldCase(name));
        if (insert.change() == 0) return 0;
        key = insert.lastRow();
        if (created) *created = true;
    }
    change.commit();
    return key;
}

bool keyExists(StoreKey key) {
    std::lock_guard guard(store().lock);
    auto& known = store().open().known().keys;
    if (known.contains(key)) return true;
    if (!Query("SELECT 1 FROM keys WHERE id = ?", key).next()) return false;
    known.insert(key);
    return true;
}

void removeKey(StoreKey key) {
    Query query("DELETE FROM keys WHERE id = ?", key);
    query.change();
    store().open().forget();  // what lay below went with it
}

std::optional<std::u16string> keyAt(StoreKey parent, std::size_t index) {
    // Key numbers rise, so this is the order of creation. An index past the end gives no row, and
    // removing a key moves the later ones one place forward.
    Query query("SELECT name FROM keys WHERE parent = ? ORDER BY id LIMIT 1 OFFSET ?", parent,
                static_cast<std::int64_t>(index));
    return query.next() ? std::optional(query.text(0)) : std::nullopt;
}

std::vector<std::u16string> keysOf(StoreKey parent) {
    std::vector<std::u16string> names;
    Query query("SELECT name FROM keys WHERE parent = ? ORDER BY id", parent);
    while (query.next()) names.push_back(query.text(0));
    return names;
}

/// Hold the store's lock as long as the result is used.
static const std::vector<StoredValue>& knownValues(StoreKey key) {
    auto& known = store().open().known().values;
    if (const auto found = known.find(key); found != known.end()) return found->second;
    std::vector<StoredValue> values;
    Query query("SELECT name, type, data FROM entries WHERE key = ? ORDER BY place", key);
    while (query.next())
        values.push_back({query.text(0), static_cast<DWORD>(query.number(1)), query.bytes(2)});
    // Stored only once it is complete, so a failing query leaves no partial list. The reference
    // holds until the next forget() or forgetValues() for this key.
    return known[key] = std::move(values);
}

std::optional<StoredValue> findValue(StoreKey key, std::u16string_view name) {
    std::lock_guard guard(store().lock);
    for (const StoredValue& value : knownValues(key))
        if (equalNoCase(value.name, name)) return value;
    return std::nullopt;
}

std::optional<StoredValue> valueAt(StoreKey key, std::size_t index) {
    std::lock_guard guard(store().lock);
    const auto& values = knownValues(key);
    return index < values.size() ? std::optional(values[index]) : std::nullopt;
}

std::vector<StoredValue> valuesOf(StoreKey key) {
    std::lock_guard guard(store().lock);
    return knownValues(key);
}

bool putValue(StoreKey key, const StoredValue& value) {
    // The SELECT yields no row when the key is gone, so nothing changes and the result is false.
    // On a conflict only type and data are replaced: putting "PORT" over "Port" keeps the old
    // spelling and place.
    Query query(
        "INSERT INTO entries(key, name, folded, type, data) SELECT id, ?2, ?3, ?4, ?5 FROM keys WHERE id = "
        "?1 "
        "ON CONFLICT(key, folded) DO UPDATE SET type = excluded.type, data = excluded.data",
        key, std::u16string_view(value.name), foldCase(value.name), std::int64_t{value.type}, value.data);
    store().open().forgetValues(key);
    return query.change() != 0;
}

bool removeValue(StoreKey key, std::u16string_view name) {
    Query query("DELETE FROM entries WHERE key = ? AND folded = ?", key, foldCase(name));
    store().open().forgetValues(key);
    return query.change() != 0;
}

StoreReading::StoreReading() {
    // Locked by hand because the lock must outlast the constructor; if opening fails, no
    // destructor runs to give it back.
    store().lock.lock();
    try {
        // An inner reading finds the flag set already and leaves it to the outer one to clear.
        isOutermost_ = !std::exchange(store().open().isBeingRead, true);
    } catch (...) {
        store().lock.unlock();
        throw;
    }
}

StoreReading::~StoreReading() {
    // Looks at the pointer rather than calling open(), which could throw here or open a store that
    // was dropped meanwhile.
    if (Connection* const connection = store().connection.get(); connection && isOutermost_)
        connection->isBeingRead = connection->isCurrent = false;
    store().lock.unlock();
}

// A change within another one is a savepoint of it.
StoreChange::StoreChange() {
    store().lock.lock();
    try {
        Connection& connection = store().open();
        // IMMEDIATE takes the write lock now, so others can't alter what the change reads before
        // it writes.
        connection.run(connection.depth == 0 ? "BEGIN IMMEDIATE" : "SAVEPOINT inner");
        if (connection.depth++ == 0) connection.isCurrent = false;  // it had to wait for others
    } catch (...) {
        store().lock.unlock();
        throw;
    }
}

StoreChange::~StoreChange() {
    if (Connection* const connection = store().connection.get(); connection && !committed_) {
        // After key 7 is rolled back, a different key may become 7, and keyExists() would then
        // confirm the old path wrongly.
        connection->knownPaths.clear();  // the numbers of keys made in vain are given out again
        connection->forget();
        connection->isCurrent = false;
        try {
            // ROLLBACK TO undoes the work but leaves the savepoint open; RELEASE ends it.
            // Savepoints may share a name: SQLite takes the latest.
            connection->run(--connection->depth == 0 ? "ROLLBACK" : "ROLLBACK TO inner; RELEASE inner");
        } catch (const StoreError&) {
            store().connection.reset();  // closing drops what wasn't committed
        }
    }
    store().lock.unlock();
}

void StoreChange::commit() {
    Connection& connection = store().open();
    // Depth and flags change only after this succeeds, so if it throws, the destructor still rolls
    // back. RELEASE only hands the work to the enclosing change, which can still undo it.
    connection.run(connection.depth == 1 ? "COMMIT" : "RELEASE inner");
    --connection.depth;
    connection.isCurrent = false;
    committed_ = true;
}

struct StoreDraft::File {
    std::unique_ptr<Connection> connection;
};

StoreDraft::StoreDraft() : file_(std::make_unique<File>()) {
    std::lock_guard guard(store().lock);
    // Made and filled before the exchange, so a failure leaves the store as it was.
    auto draft = std::make_unique<Connection>(true);
    draft->copyFrom(store().open());
    file_->connection = std::exchange(store().connection, std::move(draft));
}

StoreDraft::~StoreDraft() {
    std::lock_guard guard(store().lock);
    if (file_->connection) store().connection = std::move(file_->connection);
}

void StoreDraft::keep() {
    std::lock_guard guard(store().lock);
    // If this throws, the connection is still in file_, and the destructor puts it back without
    // the draft.
    file_->connection->copyFrom(store().open());
    store().connection = std::move(file_->connection);
}

ManyStoreChanges::ManyStoreChanges() {
    std::lock_guard guard(store().lock);
    store().open().run("PRAGMA wal_autocheckpoint = 0");
}

ManyStoreChanges::~ManyStoreChanges() {
    std::lock_guard guard(store().lock);
    try {
        // Restores SQLite's usual threshold of 1000 pages, then copies the write-ahead log into
        // the main file and cuts it to nothing.
        store().open().run("PRAGMA wal_autocheckpoint = 1000; PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const StoreError&) {  // nothing is lost: a later change does it
    }
}

StoredValue textValue(std::u16string_view name, std::u16string_view text, DWORD type) {
    // The vector starts out zeroed, so the last two bytes are the NUL: "AB" takes (2 + 1) * 2 = 6
    // bytes.
    StoredValue value{std::u16string(name), type, std::vector<BYTE>((text.size() + 1) * 2)};
    if (!text.empty()) std::memcpy(value.data.data(), text.data(), text.size() * 2);
    return value;
}

StoredValue numberValue(std::u16string_view name, DWORD number) {
    StoredValue value{std::u16string(name), REG_DWORD, std::vector<BYTE>(sizeof number)};
    std::memcpy(value.data.data(), &number, sizeof number);
    return value;
}

std::u16string textOf(const StoredValue& value) {
    // Halving drops an odd last byte: 5 bytes give two characters. Without a NUL the whole text is
    // returned.
    std::u16string text(value.data.size() / 2, u'\0');
    if (!text.empty()) std::memcpy(text.data(), value.data.data(), text.size() * 2);
    return text.substr(0, text.find(u'\0'));
}

std::optional<DWORD> numberOf(const StoredValue& value) {
    DWORD number;
    if (value.type != REG_DWORD || value.data.size() != sizeof number) return std::nullopt;
    std::memcpy(&number, value.data.data(), sizeof number);
    return number;
}

}  // namespace platform
