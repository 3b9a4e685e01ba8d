#include "imaging/shadow_pass.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

// What a channel is multiplied by, in 32nds.
constexpr uint32_t LightOf(uint16_t shadow) {
    return std::max(shadow * 32u / (kNoShadow + 1), 16u);
}

// Darkens the blocks of the destination that the pixels of one shadow row stand for.
class CShadowRow {
public:
    // `top` is the first row of the blocks, in rows of the destination; the block's size need not be whole.
    CShadowRow(CImageBase& destination, float top, float blockWidth, float blockHeight)
        : destination(destination),
          blockWidth(blockWidth),
          top(static_cast<int>(top)),
          bottom(std::min(static_cast<int>(std::floor(top + blockHeight - 1)), destination.height - 1)),
          channels(destination.format.redMask | destination.format.blueMask | destination.format.greenMask << 16),
          almostHalf((channels & ~(channels << 1)) * 15) {}

    void DarkenBlock(float left, uint16_t shadow) const {
        const uint32_t light = LightOf(shadow);
        const int first = static_cast<int>(left);
        const int last = std::min(static_cast<int>(std::floor(left + blockWidth - 1)), destination.width - 1);
        for (int y = top; y <= bottom; ++y) {
            uint16_t* row = destination.RowAs<uint16_t>(y);
            for (int x = first; x <= last; ++x) {
                // With green above the others, each channel has room for the product. Rounding keeps a grey grey.
                const uint32_t product = ((row[x] | row[x] << 16) & channels) * light + almostHalf;
                const uint32_t spread = product >> 5 & channels;
                row[x] = static_cast<uint16_t>(spread | spread >> 16);
            }
        }
    }

    // Every shadowed pixel of the run, and the first one without a shadow behind it.
    void DarkenRun(const uint16_t* shadow, int begin, int end, bool reachesLastCell) const {
        float left = static_cast<float>(begin) * blockWidth;
        float behindLastBlock = -1;
        uint16_t previous = kNoShadow;
        uint16_t lastShadow = kNoShadow;
        for (int x = begin; x < end; ++x) {
            if (const uint16_t stronger = std::min(shadow[x], previous); stronger != kNoShadow) {
                DarkenBlock(left, stronger);
                behindLastBlock = left + blockWidth;
                lastShadow = stronger;
            }
            previous = shadow[x];
            left += blockWidth;
        }
        if (reachesLastCell && behindLastBlock >= 0) {
            DarkenBlock(behindLastBlock, lastShadow);
        }
    }

private:
    CImageBase& destination;
    float blockWidth;
    int top;
    int bottom;
    uint32_t channels;
    uint32_t almostHalf;  // of a 32nd in each channel: a whole half would make the deepest shadow lighter
};

}  // namespace

void ApplyShadowMask16(CImageBase& destination, CImageBase& shadow, const RegionMask& region) {
    CImageLock to(destination, kImageWrite | kImageShadow);
    CImageLock from(shadow, kImageRead);
    const float blockWidth = static_cast<float>(destination.width) / static_cast<float>(shadow.width);
    const float blockHeight = static_cast<float>(destination.height) / static_cast<float>(shadow.height);
    const int cellWidth = static_cast<int>(region.CellWidth);
    const int cells = static_cast<int>(region.Columns);

    float top = static_cast<float>(region.TopRow) * blockHeight;
    for (int y = region.TopRow; y <= region.BottomRow; ++y, top += blockHeight) {
        const CShadowRow row(destination, top, blockWidth, blockHeight);
        // Runs of covered cells from right to left: the lowest bit is the last cell.
        uint64_t mask = region.Rows[static_cast<size_t>(y)];
        int bit = 0;
        while (mask != 0) {
            const int gap = std::countr_zero(mask);
            const int run = std::countr_one(mask >> gap);
            bit += gap;
            const int begin = cellWidth * (cells - run - bit);
            row.DarkenRun(shadow.RowAs<uint16_t>(y), begin, std::min(begin + cellWidth * run, shadow.width), bit == 0);
            bit += run;
            mask = gap + run < 64 ? mask >> gap >> run : 0;
        }
    }
}
