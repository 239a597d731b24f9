#include "engine/platform/SideContexts.h"

#include <algorithm>
#include <chrono>
#include <epoxy/egl.h>
#include <string_view>
#include <thread>
#include <unistd.h>

namespace engine {
namespace {

bool IsSoftware(EGLDeviceEXT device) {
    const char* abilities = eglQueryDeviceStringEXT(device, EGL_EXTENSIONS);
    return abilities &&
           std::string_view(abilities).find("EGL_MESA_device_software") != std::string_view::npos;
}

/// Returns the processor or the graphics card; null if there are several cards, as the window may use any.
EGLDeviceEXT FindDevice(bool software) {
    EGLDeviceEXT devices[16];
    EGLint count = 0;
    eglQueryDevicesEXT(16, devices, &count);
    auto end = std::remove_if(devices, devices + count,
                              [&](EGLDeviceEXT each) { return IsSoftware(each) != software; });
    return end == devices + 1 || (software && end != devices) ? devices[0] : nullptr;
}

/// Connects to the driver; false if the display belongs to a graphics card in place of the processor, or the
/// other way round.
bool Open(EGLDisplay display, bool software) {
    EGLAttrib device = 0;
    return eglInitialize(display, nullptr, nullptr) &&
           eglQueryDisplayAttribEXT(display, EGL_DEVICE_EXT, &device) &&
           IsSoftware(reinterpret_cast<EGLDeviceEXT>(device)) == software;
}

} // namespace

// Before version 23.1.6, Mesa's driver crashes when threads draw at the same time in contexts of one display:
// each reads lists of textures that the others are freeing. So every thread has a display of its own.
SideContexts::SideContexts(bool software) : software(software) {
    // With a second card, `FindDevice` returns null anyway. But EGL would wake that card first, and the
    // window's picture would stand still meanwhile.
    constexpr const char* SecondCard = "/dev/dri/renderD129";
    if (!software && access(SecondCard, F_OK) == 0) return;
    if (!epoxy_has_egl()) return;
    for (const char* needed : {"EGL_EXT_device_enumeration", "EGL_EXT_device_query",
                               "EGL_EXT_platform_device", "EGL_MESA_platform_surfaceless"}) {
        if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, needed)) return;
    }
    static std::mutex taken[4];
    std::mutex* next = taken;
    auto add = [&](EGLenum platform, void* device, const EGLint* attributes) {
        EGLDisplay display = eglGetPlatformDisplayEXT(platform, device, attributes);
        std::mutex* mutex = next++;
        // An offscreen window may use one of them. Closing it here would close the window's as well.
        if (!display || display == eglGetCurrentDisplay()) return;
        if (std::ranges::find(places, display, &Place::display) == places.end())
            places.push_back({display, mutex});
    };
    // Only the same parameters give the same display, and an empty list isn't the same as none.
    constexpr EGLint Empty[] = {EGL_NONE};
    EGLDeviceEXT device = FindDevice(software);
    if (!device && !software) return;
    if (device) {
        add(EGL_PLATFORM_DEVICE_EXT, device, nullptr);
        add(EGL_PLATFORM_DEVICE_EXT, device, Empty);
    }
    add(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    add(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, Empty);
}

bool SideContexts::Enter(size_t place, const std::function<bool()>& wanted) {
    constexpr EGLint Version[] = {EGL_CONTEXT_MAJOR_VERSION, 4, EGL_CONTEXT_MINOR_VERSION, 5, EGL_NONE};
    auto [display, taken] = places[place];
    while (!taken->try_lock()) {
        if (!wanted()) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    if (Open(display, software) && eglBindAPI(EGL_OPENGL_API)) {
        EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, Version);
        if (context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return true;
    }
    eglTerminate(display); // deletes the context, too
    taken->unlock();
    return false;
}

void SideContexts::Leave(size_t place) {
    auto [display, taken] = places[place];
    EGLContext context = eglGetCurrentContext();
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display, context);
    eglTerminate(display);
    eglReleaseThread();
    taken->unlock();
}

} // namespace engine
