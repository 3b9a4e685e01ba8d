#include "movie/vxm_header.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>

#include "movie/movie_player.h"

namespace {

bool IsOneOf(int value, std::initializer_list<int> known) {
    return std::ranges::find(known, value) != known.end();
}

}  // namespace

int32_t VxmMagicVersion(const VxmHeader& header) {
    if (std::memcmp(header.magic, "VXM6", sizeof header.magic) == 0) {
        return 6;
    }
    return std::memcmp(header.magic, "UBB2", sizeof header.magic) == 0 ? 5 : 0;
}

int32_t CheckVxmHeader(const VxmHeader& header) {
    const int32_t version = VxmMagicVersion(header);
    if (version == 0) {
        return kMovieNotVxm;
    }
    if (header.notZero == 0) {
        return kMovieEmptyHeader;
    }
    const bool isNew = version == 6;
    if (!(isNew ? IsOneOf(header.width, {512, 640, 800, 1024}) : IsOneOf(header.width, {320, 500, 640}))) {
        return kMovieWrongWidth;
    }
    if (!(isNew ? IsOneOf(header.bitsPerPixel, {15, 16}) : header.bitsPerPixel == 8)) {
        return kMovieWrongDepth;
    }
    return kMovieOk;
}
