#include "game/quest/item_icons.h"

#include "base/errors.h"
#include "shell/settings.h"

namespace {

constexpr const char* kCaptionFiles[CIconTable::kPageCount] = {"IconsObj.cat", "IconsInd.cat", "IconsDst.cat"};

template <class File>
bool LoadOrWarn(File& file, const CStr& path) {
    if (file.Load(path.text)) {
        return true;
    }
    RaiseWarning("%s,\n\nfichier introuvable ou illisible.", path.text);
    return false;
}

}  // namespace

bool CItemIcons::Load(bool paladin) {
    if (!LoadOrWarn(table, MakeDataPath(kFolderInterface, true) + (paladin ? "IconsP.cfg" : "IconsC.cfg"))) {
        return false;
    }
    for (int page = 0; page < CIconTable::kPageCount; ++page) {
        if (!LoadOrWarn(captions[page], GetCatalogPath() + kCaptionFiles[page])) {
            return false;
        }
    }
    return true;
}

std::string CItemIcons::SpriteName(InventoryItem item) const {
    return FormatText("iic%u%03u", static_cast<uint32_t>(item.inventory),
                      static_cast<uint32_t>(table.Find(item.inventory, item.object)));
}

CWStr CItemIcons::Caption(InventoryItem item) const {
    CWStr caption;
    if (item.inventory >= 0 && item.inventory < CIconTable::kPageCount) {
        captions[item.inventory].GetString(item.object, caption);
    }
    return caption;
}
