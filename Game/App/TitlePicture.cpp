#include "Game/App/TitlePicture.h"

#include "Console/Console.h"
#include "Console/Video.h"
#include "Quessa/Display/Texture.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"

bool ShowTitlePicture() {
    qkSetSearchPaths(qkSearchMode::RootFirst, {"Packages"});
    auto package = qkOpenPackage("title");
    if (package) qkLoadPackageResources(*package, qkAllKinds, qkNoUserTag);
    auto* picture = qkFindResource<qdTexture>(qkResourceKind::Texture, qkStringCRCNoCase("title"));
    if (!picture) {
        qkPrintf("The disc has no title picture\n");
        return false;
    }
    Console::StartVideo(Console::VideoStandard::NTSC, picture->m_iWidth, picture->m_iHeight);
    auto* pixels = reinterpret_cast<const Console::Colour*>(picture->m_aiTexels.data());
    while (!Console::IsClosing()) {
        Console::ShowPicture({pixels, size_t(picture->m_iWidth * picture->m_iHeight)}, picture->m_iWidth,
                             picture->m_iHeight);
        Console::WaitForRetrace();
    }
    return true;
}
