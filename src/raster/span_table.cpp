#include "raster/span_table.h"

#include <utility>
#include <vector>

#include "raster/builds.h"

namespace {

constexpr uint32_t kScreens = kPixelClass555 | kPixelClass565;
constexpr uint32_t kFormatPortable = kScreens | kProcessorPortable;
constexpr uint32_t kFormatMmx = kScreens | kProcessorMmx;
constexpr uint32_t kFormatPentium2 = kScreens | kProcessorPentium2 | kProcessorSse;
constexpr uint32_t kFormatK63d = kScreens | kProcessorK63d;

constexpr const char* kPortableNames[kPortableTexturedRows] = {
#include "raster/portable_names.inc"
};
#define NAME(text) text "MX",
constexpr const char* kMmxNames[kProcessorTexturedRows] = {
#include "raster/processor_names.inc"
};
#undef NAME
#define NAME(text) text "II",
constexpr const char* kPentium2Names[kProcessorTexturedRows] = {
#include "raster/processor_names.inc"
};
#undef NAME
#define NAME(text) text "K63D",
constexpr const char* kK63dNames[kProcessorTexturedRows] = {
#include "raster/processor_names.inc"
};
#undef NAME

// The rows of the K6-3D build that do not end like their neighbours.
constexpr struct {
    size_t row;
    const char* name;
} kOddNames[] = {
    {114, "Zi32Texture8FastPerspectiveVarTransparencyOpacityGoudm156K6"},
    {128, "Zi32Texture8FastPerspectiveSrcSubDestVarTransparency1516II"},
    {130, "Zi32Texture8FastPerspectiveDestSubSrcVarTransparency1516II"},
    {165, "Zi32Texture16LinearVarTransparencyOpacityGouraudmono1516II"},
    {166, "Zi32Texture16FastPerspectiveVarTransparencyOpacitGoudm156K6"},
    {172, "Zi32Texture16FastPerspectiveAddTransparencyGoudmono1516II"},
    {180, "Zi32Texture16FastPerspectiveSrcSubDestVarTransparency1516K6"},
    {182, "Zi32Texture16FastPerspectiveDestSubSrcVarTransparency1516K6"},
};

class TableBuilder {
public:
    void Add(uint32_t format, uint32_t mode, SetupChoice choose, SpanFiller filler, const char* name) {
        const SetupPair setup = choose(mode);
        rows.push_back({format, mode, setup.scanConverter, setup.edgeRoutine, filler, name});
    }

    template <size_t N>
    void AddTextured(uint32_t format, const std::array<uint32_t, N>& modes, SetupChoice choose,
                     const std::array<SpanFiller, N>& fillers, const char* const (&names)[N]) {
        for (size_t i = 0; i < N; i++) {
            Add(format, modes[i], choose, fillers[i], names[i]);
        }
    }

    // The rows of the MMX and Pentium II builds.
    void AddMmxTextured(uint32_t format, SetupChoice choose, const char* const (&names)[kProcessorTexturedRows]) {
        const bool hasAvx2 = __builtin_cpu_supports("avx2");
        const size_t first = rows.size();
        AddTextured(format, ProcessorTexturedModes(), choose, hasAvx2 ? MmxFillersAvx2() : MmxFillers(), names);
        for (size_t i = 0; hasAvx2 && i < kProcessorTexturedRows; i++) {
            rows[first + i].rowsFiller = MmxRowsFillersAvx2()[i];
        }
    }

    std::vector<SpanTableRow> rows;
};

std::vector<SpanTableRow> BuildTable() {
    TableBuilder table;
    const auto wireframe = [](uint32_t) { return SetupPair{DrawWireframe, nullptr}; };
    table.Add(kFormatPortable, kModeWireframe, wireframe, nullptr, "wireframe");
    table.Add(kFormatPortable, kDepthOnly16, PortableSetup, FillZ16, "Zi32b15C");
    table.Add(kFormatPortable, kDepthOnly32, PortableSetup, FillZ32, "Zi32b32C");
    table.Add(kFormatPortable, kFlatZ32, PortableSetup, FillFlatZ32, "Zi32FlatC");
    table.Add(kFormatPortable, kFlat, PortableSetup, FillFlat, "FlatC");
    table.Add(kPixelClassOther16 | kProcessorPortable, kShadowFlat, PortableSetup, FillShadow, "ShadowFlatC");
    table.AddTextured(kFormatPortable, PortableTexturedModes(), PortableSetup, PortableFillers(), kPortableNames);

    table.Add(kFormatK63d, kDepthOnly16, K63dSetup, FillZ16K63d, "Zi32b15AsmMMX3");
    table.Add(kFormatK63d, kDepthOnly32, K63dSetup, FillZ32K63d, "Zi32b32AsmMMX3");
    table.Add(kPixelClassOther16 | kProcessorK63d, kShadowFlat, K63dSetup, FillShadowK63d, "ShadowFlatK63D");
    table.AddTextured(kFormatK63d, ProcessorTexturedModes(), K63dSetup, K63dFillers(), kK63dNames);
    for (const auto& odd : kOddNames) {
        table.rows[odd.row].name = odd.name;
    }

    table.Add(kPixelClassOther16 | kProcessorSse, kShadowFlat, Pentium2Setup, FillShadowSse, "ShadowFlatP!!!");
    table.Add(kFormatPentium2, kDepthOnly16, Pentium2Setup, FillZ16Mmx, "Zi32b15AsmMMX3");
    table.Add(kFormatPentium2, kDepthOnly32, Pentium2Setup, FillZ32Mmx, "Zi32b32AsmMMX3");
    table.Add(kPixelClassOther16 | kProcessorPentium2, kShadowFlat, Pentium2Setup, FillShadowPentium2, "ShadowFlatPII");
    table.AddMmxTextured(kFormatPentium2, Pentium2Setup, kPentium2Names);

    table.Add(kFormatMmx, kDepthOnly16, MmxSetup, FillZ16Mmx, "Zi32b15AsmMMX3");
    table.AddMmxTextured(kFormatMmx, MmxSetup, kMmxNames);
    return std::move(table.rows);
}

}  // namespace

std::span<const SpanTableRow> SpanTable() {
    static const std::vector<SpanTableRow> table = BuildTable();
    return table;
}
