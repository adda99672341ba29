/*
 * Opens SDL's file dialog and passes its answer to a PickedFile, which the caller polls. The mutex
 * guards each access, because SDL may answer on another thread.
 */
#include "core/file_dialog.h"
#include "platform/plat.h"

#include <SDL3/SDL_dialog.h>

bool PickedFile::isDone() const {
    const std::lock_guard lock(m_mutex);
    return m_isDone;
}

std::string PickedFile::path() const {
    const std::lock_guard lock(m_mutex);
    return m_path;
}

bool PickedFile::hasFailed() const {
    const std::lock_guard lock(m_mutex);
    return m_hasFailed;
}

void PickedFile::fail() {
    const std::lock_guard lock(m_mutex);
    m_isDone = m_hasFailed = true;
}

void PickedFile::answer(const char* path) {
    const std::lock_guard lock(m_mutex);
    if (path) m_path = path;
    m_isDone = true;
}

namespace {
// SDL needs the filter until it answers, so it lives here. It keeps only pointers to the caller's
// texts, which must last as long.
struct Request {
    SDL_DialogFileFilter filter;
    std::shared_ptr<PickedFile> picked;
};
}  // namespace

// SDL passes null for an error. A cancelled dialog is a list that starts with null: it is done,
// with an empty path.
static void SDLCALL onAnswer(void* data, const char* const* files, int) {
    const std::unique_ptr<Request> request(static_cast<Request*>(data));
    if (files)
        request->picked->answer(*files);
    else
        request->picked->fail();
}

std::shared_ptr<const PickedFile> FileDialog_Open(const char* kind, const char* patterns) {
    const auto picked = std::make_shared<PickedFile>();
    if (Plat_IsIsolated()) {
        picked->fail();
        return picked;
    }
    auto* const request = new Request{{kind, patterns}, picked};  // `onAnswer` deletes the request
    SDL_ShowOpenFileDialog(onAnswer, request, nullptr, &request->filter, 1, nullptr, false);
    return picked;
}
