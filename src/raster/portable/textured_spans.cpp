#include "raster/builds.h"
#include "raster/fill/filler_table.h"

namespace {

struct Drawer {
    template <uint32_t kMode>
    static void Fill(int32_t first, int32_t end, const EdgeRecord& start, bool perspective) {
        FillTextured<kMode, Build::kPortable>(first, end, start, perspective);
    }
};

}  // namespace

const std::array<SpanFiller, kPortableTexturedRows>& PortableFillers() {
    static constexpr auto fillers = FillersOf<Drawer, PortableTexturedModes()>();
    return fillers;
}
