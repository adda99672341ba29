/*
 * Shortens an open file in place through its handle, flushing the stream first so that buffered
 * text is counted and not written later in the wrong place.
 */
#include "platform/file_middle.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

static bool writeAt(int handle, u64 place, const std::string& text) {
    for (std::size_t done = 0; done < text.size();) {
        // pwrite may write less than asked, so the loop goes on from what is done.
        const ssize_t count = pwrite(handle, text.data() + done, text.size() - done, off_t(place + done));
        if (count <= 0) return false;
        done += std::size_t(count);
    }
    return ftruncate(handle, off_t(place + text.size())) == 0;
}

bool Plat_CutEnd(std::FILE* file, u64 place) { return std::fflush(file) == 0 && ftruncate(fileno(file), off_t(place)) == 0; }

bool Plat_CutMiddle(std::FILE* file, u64 place, std::size_t last, std::string note) {
    struct stat found;
    const int handle = fileno(file), flags = fcntl(handle, F_GETFL);
    if (std::fflush(file) != 0 || fstat(handle, &found) != 0 || u64(found.st_size) < place + last) return false;
    std::string end(last, '\0');
    // The end is read before anything is written, since the note may overwrite it.
    if (pread(handle, end.data(), last, found.st_size - off_t(last)) != ssize_t(last)) return false;
    // Drops the first line, which may be cut: "ab\ncd\n" leaves "cd\n". Without a line break, npos
    // + 1 is 0 and everything is kept.
    note.append(end, end.find('\n') + 1);
    fcntl(handle, F_SETFL, flags & ~O_APPEND);  // otherwise every write would go to the end
    const bool isCut = writeAt(handle, place, note);
    fcntl(handle, F_SETFL, flags);
    return isCut;
}
