#include "draw/canvas.h"

#include <sys/stat.h>
#include <unistd.h>
#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <string>
#include <unordered_map>

#include <QApplication>
#include <QImage>
#include <QLoggingCategory>

#include "draw/device.h"

namespace platform::draw {

struct Painting::Shared {
    explicit Shared(QPaintDevice* device)
        : canvas(device), image(hasPixels(*device) ? static_cast<QImage*>(device) : nullptr) {}

    /// A picture with another scale than the device it stands for is like paper: it can be painted on only.
    static bool hasPixels(const QPaintDevice& device) {
        return device.devType() == QInternal::Image && device.devicePixelRatio() == 1;
    }

    QPaintDevice* canvas;
    QImage* image;
    std::recursive_mutex lock;
    int users = 0;  // guarded by the table's lock
    QPainter painter;
    PaperPictures pictures;
};

namespace {

template <class Shared>
struct Table {
    std::mutex lock;
    std::unordered_map<QPaintDevice*, std::shared_ptr<Shared>> canvases;
};

template <class Shared>
Table<Shared>& table() {
    static auto* const all = new Table<Shared>;  // contexts may close while the program ends
    return *all;
}

}  // namespace

/// The painter itself heeds only pictures that are finer than their device, not coarser ones.
static void useScaleOf(const QPaintDevice& device, QPainter& painter) {
    const double scale = device.devicePixelRatioF();
    if (device.devType() != QInternal::Image || scale >= 1) return;
    painter.setWindow(0, 0, qRound(device.width() / scale), qRound(device.height() / scale));
    painter.setViewport(0, 0, device.width(), device.height());
}

Painting::Painting(QPaintDevice* canvas) {
    auto& all = table<Shared>();
    {
        std::lock_guard guard(all.lock);
        auto& shared = all.canvases[canvas];
        if (!shared) shared = std::make_shared<Shared>(canvas);
        shared_ = shared;
        ++shared_->users;
    }
    shared_->lock.lock();
}

Painting::~Painting() {
    auto& all = table<Shared>();
    {
        std::lock_guard guard(all.lock);
        // A picture's painter ends with its last user, so that its owner may read, resize or drop it at any
        // time. A document's page lives as long as its painter: finishDrawing ends that one.
        if (--shared_->users == 0 && shared_->image) {
            if (shared_->painter.isActive()) shared_->painter.end();
            all.canvases.erase(shared_->canvas);
        }
    }
    shared_->lock.unlock();
}

QPainter& Painting::painter() {
    if (!shared_->painter.isActive()) {
        shared_->painter.begin(shared_->canvas);
        shared_->painter.setLayoutDirection(Qt::LeftToRight);
        useScaleOf(*shared_->canvas, shared_->painter);
    }
    return shared_->painter;
}

PaperPictures& Painting::pictures() {
    return shared_->pictures;
}

QImage* Painting::image() const {
    return shared_->image;
}

void finishDrawing(QPaintDevice* canvas) {
    auto& all = table<Painting::Shared>();
    std::shared_ptr<Painting::Shared> shared;
    {
        std::lock_guard guard(all.lock);
        const auto found = all.canvases.find(canvas);
        if (found == all.canvases.end()) return;
        shared = found->second;
    }
    std::lock_guard use(shared->lock);
    std::lock_guard guard(all.lock);
    if (shared->users > 0 && shared->image) return;  // further up on this thread somebody is still painting
    if (shared->painter.isActive()) shared->painter.end();
    if (shared->users == 0) all.canvases.erase(canvas);
}

/// Only sessions have the folder that the graphics library wants, and without one that is the user's alone
/// it complains at every start.
static void ensureRuntimeFolder() {
    const char* const given = std::getenv("XDG_RUNTIME_DIR");
    struct stat found {};
    if (given && stat(given, &found) == 0 && found.st_uid == geteuid() && (found.st_mode & 0777) == 0700)
        return;
    // A desktop's display stays where it is.
    const char* const display = std::getenv("WAYLAND_DISPLAY");
    if (given && display) setenv("WAYLAND_DISPLAY", (std::filesystem::path(given) / display).c_str(), 1);
    std::error_code missing;  // TMPDIR may name anything
    std::filesystem::path all = std::filesystem::temp_directory_path(missing);
    if (missing) all = "/tmp";
    const std::string folder = (all / ("runtime-" + std::to_string(getuid()))).string();
    mkdir(folder.c_str(), 0700);
    setenv("XDG_RUNTIME_DIR", folder.c_str(), 1);
}

void ensureGraphics() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (QCoreApplication::instance()) return;
        // A display that is named may still be out of reach. Whoever needs one says so himself.
        const char* const chosen = std::getenv("QT_QPA_PLATFORM");
        std::string displays = chosen ? std::string(chosen) + ';'
                                      : std::string(std::getenv("DISPLAY") ? "xcb;" : "") +
                                            (std::getenv("WAYLAND_DISPLAY") ? "wayland;" : "");
        if (displays.find("offscreen") == displays.npos) displays += "offscreen";
        setenv("QT_QPA_PLATFORM", displays.c_str(), 1);
        QLoggingCategory::setFilterRules(QStringLiteral("qt.qpa.plugin=false\nqt.qpa.xcb=false"));
        ensureRuntimeFolder();
        unsetenv("QT_STYLE_OVERRIDE");  // it would complain of a style that it lacks
        static int count = 1;
        static char name[] = "platform";
        static char* arguments[] = {name, nullptr};
        static auto* const application = new QApplication(count, arguments);  // lives as long as the process
        (void)application;
        // It took over the user's formats, and numbers would be written with his decimal comma.
        std::setlocale(LC_NUMERIC, "C");
    });
}

}  // namespace platform::draw
