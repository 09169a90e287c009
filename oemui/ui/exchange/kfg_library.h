// The library that reads and writes administrators' configurations and tickets. It keeps one document open,
// and a place in it, the context, that features are looked up from.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "kfg_exports.h"
#include "owned.h"

inline constexpr WCHAR kKfgLibrary[] = u"drumlet.DLL";

class KfgLibrary {
public:
    /// What must be there: every function that the library has, or those to read and write configurations.
    enum class Functions { All, Exchange };
    /// Null when the library can't be loaded or lacks a function.
    static std::unique_ptr<KfgLibrary> load(const std::u16string& path, Functions needed);

    const KfgExports* operator->() const { return &exports; }

    // In the current context
    /// The features below one, or of the context itself with an empty name.
    std::vector<std::u16string> features(const std::u16string& feature = {}) const;
    /// Of a feature by its whole path.
    std::vector<std::u16string> options(const std::u16string& path) const;
    std::optional<std::u16string> value(const std::u16string& feature) const;
    bool isLocked(const std::u16string& feature) const;
    /// The context counted in elements.
    std::u16string flatContext() const;
    /// The open document, also where it came from.
    bool save(const std::u16string& file) const;

    /// Visits the named features of the context, whose path is given, and all inside them. Each is visited in
    /// the context that it lies in.
    using Visitor = std::function<void(const std::u16string& feature)>;
    void visit(const std::u16string& path, const std::vector<std::u16string>& names, const Visitor& visitor,
               int depth = 0) const;

private:
    KfgLibrary() = default;
    std::vector<std::u16string> namesIn(WCHAR* list) const;
    std::vector<std::u16string> listOf(int (*enumerate)(const WCHAR*, WCHAR*),
                                       const std::u16string& of) const;

    Library module;
    KfgExports exports{};
};

/// An open document; it closes with this object. The library holds one for the whole process, so that other
/// threads wait for it.
class KfgDocument {
public:
    /// A ticket or a configuration by its file.
    static KfgDocument ofFile(const KfgLibrary& library, const std::u16string& path);
    /// The configuration that belongs to a printer; renewed tells that its driver was replaced.
    static KfgDocument ofPrinter(const KfgLibrary& library, const std::u16string& printerName, bool renewed);
    /// The same to be written.
    static KfgDocument forExport(const KfgLibrary& library, const std::u16string& printerName);

    KfgDocument(const KfgDocument&) = delete;
    KfgDocument& operator=(const KfgDocument&) = delete;
    ~KfgDocument();
    explicit operator bool() const { return isOpen; }
    /// False when an export couldn't be stored.
    bool close();

private:
    KfgDocument(const KfgLibrary& library, int (*end)(), const std::function<int()>& start);

    const KfgLibrary& library;
    int (*end)();
    std::unique_lock<std::recursive_mutex> turn;
    bool isRegistered = false;
    bool isOpen = false;
};
