// The failure codes of the display and input layers. Each list is a macro that calls X(name, code) once a row, so that
// the constants and the table of their names come from one place.
#pragma once

#include "platform/types.h"

namespace plat {
// Codes of the display layer count from this base.
constexpr HRESULT DisplayError(int number) {
    return static_cast<HRESULT>(0x88760000u + static_cast<unsigned>(number));
}
}  // namespace plat

// clang-format off
#define DIRECTDRAW_ERRORS(X) \
    X(DDERR_ALREADYINITIALIZED, plat::DisplayError(5)) \
    X(DDERR_CANNOTATTACHSURFACE, plat::DisplayError(10)) \
    X(DDERR_CANNOTDETACHSURFACE, plat::DisplayError(20)) \
    X(DDERR_CURRENTLYNOTAVAIL, plat::DisplayError(40)) \
    X(DDERR_EXCEPTION, plat::DisplayError(55)) \
    X(DDERR_HEIGHTALIGN, plat::DisplayError(90)) \
    X(DDERR_INCOMPATIBLEPRIMARY, plat::DisplayError(95)) \
    X(DDERR_INVALIDCAPS, plat::DisplayError(100)) \
    X(DDERR_INVALIDCLIPLIST, plat::DisplayError(110)) \
    X(DDERR_INVALIDMODE, plat::DisplayError(120)) \
    X(DDERR_INVALIDOBJECT, plat::DisplayError(130)) \
    X(DDERR_INVALIDPIXELFORMAT, plat::DisplayError(145)) \
    X(DDERR_INVALIDRECT, plat::DisplayError(150)) \
    X(DDERR_LOCKEDSURFACES, plat::DisplayError(160)) \
    X(DDERR_NO3D, plat::DisplayError(170)) \
    X(DDERR_NOALPHAHW, plat::DisplayError(180)) \
    X(DDERR_NOCLIPLIST, plat::DisplayError(205)) \
    X(DDERR_NOCOLORCONVHW, plat::DisplayError(210)) \
    X(DDERR_NOCOOPERATIVELEVELSET, plat::DisplayError(212)) \
    X(DDERR_NOCOLORKEY, plat::DisplayError(215)) \
    X(DDERR_NOCOLORKEYHW, plat::DisplayError(220)) \
    X(DDERR_NODIRECTDRAWSUPPORT, plat::DisplayError(222)) \
    X(DDERR_NOEXCLUSIVEMODE, plat::DisplayError(225)) \
    X(DDERR_NOFLIPHW, plat::DisplayError(230)) \
    X(DDERR_NOGDI, plat::DisplayError(240)) \
    X(DDERR_NOMIRRORHW, plat::DisplayError(250)) \
    X(DDERR_NOTFOUND, plat::DisplayError(255)) \
    X(DDERR_NOOVERLAYHW, plat::DisplayError(260)) \
    X(DDERR_OVERLAPPINGRECTS, plat::DisplayError(270)) \
    X(DDERR_NORASTEROPHW, plat::DisplayError(280)) \
    X(DDERR_NOROTATIONHW, plat::DisplayError(290)) \
    X(DDERR_NOSTRETCHHW, plat::DisplayError(310)) \
    X(DDERR_NOT4BITCOLOR, plat::DisplayError(316)) \
    X(DDERR_NOT4BITCOLORINDEX, plat::DisplayError(317)) \
    X(DDERR_NOT8BITCOLOR, plat::DisplayError(320)) \
    X(DDERR_NOTEXTUREHW, plat::DisplayError(330)) \
    X(DDERR_NOVSYNCHW, plat::DisplayError(335)) \
    X(DDERR_NOZBUFFERHW, plat::DisplayError(340)) \
    X(DDERR_NOZOVERLAYHW, plat::DisplayError(350)) \
    X(DDERR_OUTOFCAPS, plat::DisplayError(360)) \
    X(DDERR_OUTOFVIDEOMEMORY, plat::DisplayError(380)) \
    X(DDERR_OVERLAYCANTCLIP, plat::DisplayError(382)) \
    X(DDERR_OVERLAYCOLORKEYONLYONEACTIVE, plat::DisplayError(384)) \
    X(DDERR_PALETTEBUSY, plat::DisplayError(387)) \
    X(DDERR_COLORKEYNOTSET, plat::DisplayError(400)) \
    X(DDERR_SURFACEALREADYATTACHED, plat::DisplayError(410)) \
    X(DDERR_SURFACEALREADYDEPENDENT, plat::DisplayError(420)) \
    X(DDERR_SURFACEBUSY, plat::DisplayError(430)) \
    X(DDERR_CANTLOCKSURFACE, plat::DisplayError(435)) \
    X(DDERR_SURFACEISOBSCURED, plat::DisplayError(440)) \
    X(DDERR_SURFACELOST, plat::DisplayError(450)) \
    X(DDERR_SURFACENOTATTACHED, plat::DisplayError(460)) \
    X(DDERR_TOOBIGHEIGHT, plat::DisplayError(470)) \
    X(DDERR_TOOBIGSIZE, plat::DisplayError(480)) \
    X(DDERR_TOOBIGWIDTH, plat::DisplayError(490)) \
    X(DDERR_UNSUPPORTEDFORMAT, plat::DisplayError(510)) \
    X(DDERR_UNSUPPORTEDMASK, plat::DisplayError(520)) \
    X(DDERR_INVALIDSTREAM, plat::DisplayError(521)) \
    X(DDERR_VERTICALBLANKINPROGRESS, plat::DisplayError(537)) \
    X(DDERR_WASSTILLDRAWING, plat::DisplayError(540)) \
    X(DDERR_XALIGN, plat::DisplayError(560)) \
    X(DDERR_INVALIDDIRECTDRAWGUID, plat::DisplayError(561)) \
    X(DDERR_DIRECTDRAWALREADYCREATED, plat::DisplayError(562)) \
    X(DDERR_NODIRECTDRAWHW, plat::DisplayError(563)) \
    X(DDERR_PRIMARYSURFACEALREADYEXISTS, plat::DisplayError(564)) \
    X(DDERR_NOEMULATION, plat::DisplayError(565)) \
    X(DDERR_REGIONTOOSMALL, plat::DisplayError(566)) \
    X(DDERR_CLIPPERISUSINGHWND, plat::DisplayError(567)) \
    X(DDERR_NOCLIPPERATTACHED, plat::DisplayError(568)) \
    X(DDERR_NOHWND, plat::DisplayError(569)) \
    X(DDERR_HWNDSUBCLASSED, plat::DisplayError(570)) \
    X(DDERR_HWNDALREADYSET, plat::DisplayError(571)) \
    X(DDERR_NOPALETTEATTACHED, plat::DisplayError(572)) \
    X(DDERR_NOPALETTEHW, plat::DisplayError(573)) \
    X(DDERR_BLTFASTCANTCLIP, plat::DisplayError(574)) \
    X(DDERR_NOBLTHW, plat::DisplayError(575)) \
    X(DDERR_NODDROPSHW, plat::DisplayError(576)) \
    X(DDERR_OVERLAYNOTVISIBLE, plat::DisplayError(577)) \
    X(DDERR_NOOVERLAYDEST, plat::DisplayError(578)) \
    X(DDERR_INVALIDPOSITION, plat::DisplayError(579)) \
    X(DDERR_NOTAOVERLAYSURFACE, plat::DisplayError(580)) \
    X(DDERR_EXCLUSIVEMODEALREADYSET, plat::DisplayError(581)) \
    X(DDERR_NOTFLIPPABLE, plat::DisplayError(582)) \
    X(DDERR_CANTDUPLICATE, plat::DisplayError(583)) \
    X(DDERR_NOTLOCKED, plat::DisplayError(584)) \
    X(DDERR_CANTCREATEDC, plat::DisplayError(585)) \
    X(DDERR_NODC, plat::DisplayError(586)) \
    X(DDERR_WRONGMODE, plat::DisplayError(587)) \
    X(DDERR_IMPLICITLYCREATED, plat::DisplayError(588)) \
    X(DDERR_NOTPALETTIZED, plat::DisplayError(589)) \
    X(DDERR_UNSUPPORTEDMODE, plat::DisplayError(590)) \
    X(DDERR_NOMIPMAPHW, plat::DisplayError(591)) \
    X(DDERR_INVALIDSURFACETYPE, plat::DisplayError(592)) \
    X(DDERR_NOOPTIMIZEHW, plat::DisplayError(600)) \
    X(DDERR_NOTLOADED, plat::DisplayError(601)) \
    X(DDERR_NOFOCUSWINDOW, plat::DisplayError(602)) \
    X(DDERR_DCALREADYCREATED, plat::DisplayError(620)) \
    X(DDERR_NONONLOCALVIDMEM, plat::DisplayError(630)) \
    X(DDERR_CANTPAGELOCK, plat::DisplayError(640)) \
    X(DDERR_CANTPAGEUNLOCK, plat::DisplayError(660)) \
    X(DDERR_NOTPAGELOCKED, plat::DisplayError(680)) \
    X(DDERR_MOREDATA, plat::DisplayError(690)) \
    X(DDERR_EXPIRED, plat::DisplayError(691)) \
    X(DDERR_VIDEONOTACTIVE, plat::DisplayError(695)) \
    X(DDERR_DEVICEDOESNTOWNSURFACE, plat::DisplayError(699)) \
    X(DDERR_GENERIC, E_FAIL) \
    X(DDERR_INVALIDPARAMS, E_INVALIDARG) \
    X(DDERR_OUTOFMEMORY, E_OUTOFMEMORY) \
    X(DDERR_UNSUPPORTED, E_NOTIMPL) \
    X(DDERR_NOTINITIALIZED, static_cast<HRESULT>(0x800401F0))

#define DIRECT3D_ERRORS(X) \
    X(D3DERR_BADMAJORVERSION, plat::DisplayError(700)) \
    X(D3DERR_BADMINORVERSION, plat::DisplayError(701)) \
    X(D3DERR_INVALID_DEVICE, plat::DisplayError(705)) \
    X(D3DERR_INITFAILED, plat::DisplayError(706)) \
    X(D3DERR_DEVICEAGGREGATED, plat::DisplayError(707)) \
    X(D3DERR_EXECUTE_CREATE_FAILED, plat::DisplayError(710)) \
    X(D3DERR_EXECUTE_DESTROY_FAILED, plat::DisplayError(711)) \
    X(D3DERR_EXECUTE_LOCK_FAILED, plat::DisplayError(712)) \
    X(D3DERR_EXECUTE_UNLOCK_FAILED, plat::DisplayError(713)) \
    X(D3DERR_EXECUTE_LOCKED, plat::DisplayError(714)) \
    X(D3DERR_EXECUTE_NOT_LOCKED, plat::DisplayError(715)) \
    X(D3DERR_EXECUTE_FAILED, plat::DisplayError(716)) \
    X(D3DERR_EXECUTE_CLIPPED_FAILED, plat::DisplayError(717)) \
    X(D3DERR_TEXTURE_NO_SUPPORT, plat::DisplayError(720)) \
    X(D3DERR_TEXTURE_CREATE_FAILED, plat::DisplayError(721)) \
    X(D3DERR_TEXTURE_DESTROY_FAILED, plat::DisplayError(722)) \
    X(D3DERR_TEXTURE_LOCK_FAILED, plat::DisplayError(723)) \
    X(D3DERR_TEXTURE_UNLOCK_FAILED, plat::DisplayError(724)) \
    X(D3DERR_TEXTURE_LOAD_FAILED, plat::DisplayError(725)) \
    X(D3DERR_TEXTURE_SWAP_FAILED, plat::DisplayError(726)) \
    X(D3DERR_TEXTURE_LOCKED, plat::DisplayError(727)) \
    X(D3DERR_TEXTURE_NOT_LOCKED, plat::DisplayError(728)) \
    X(D3DERR_TEXTURE_GETSURF_FAILED, plat::DisplayError(729)) \
    X(D3DERR_MATRIX_CREATE_FAILED, plat::DisplayError(730)) \
    X(D3DERR_MATRIX_DESTROY_FAILED, plat::DisplayError(731)) \
    X(D3DERR_MATRIX_SETDATA_FAILED, plat::DisplayError(732)) \
    X(D3DERR_MATRIX_GETDATA_FAILED, plat::DisplayError(733)) \
    X(D3DERR_SETVIEWPORTDATA_FAILED, plat::DisplayError(734)) \
    X(D3DERR_INVALIDCURRENTVIEWPORT, plat::DisplayError(735)) \
    X(D3DERR_INVALIDPRIMITIVETYPE, plat::DisplayError(736)) \
    X(D3DERR_INVALIDVERTEXTYPE, plat::DisplayError(737)) \
    X(D3DERR_TEXTURE_BADSIZE, plat::DisplayError(738)) \
    X(D3DERR_INVALIDRAMPTEXTURE, plat::DisplayError(739)) \
    X(D3DERR_MATERIAL_CREATE_FAILED, plat::DisplayError(740)) \
    X(D3DERR_MATERIAL_DESTROY_FAILED, plat::DisplayError(741)) \
    X(D3DERR_MATERIAL_SETDATA_FAILED, plat::DisplayError(742)) \
    X(D3DERR_MATERIAL_GETDATA_FAILED, plat::DisplayError(743)) \
    X(D3DERR_INVALIDPALETTE, plat::DisplayError(744)) \
    X(D3DERR_ZBUFF_NEEDS_SYSTEMMEMORY, plat::DisplayError(745)) \
    X(D3DERR_ZBUFF_NEEDS_VIDEOMEMORY, plat::DisplayError(746)) \
    X(D3DERR_SURFACENOTINVIDMEM, plat::DisplayError(747)) \
    X(D3DERR_LIGHT_SET_FAILED, plat::DisplayError(750)) \
    X(D3DERR_LIGHTHASVIEWPORT, plat::DisplayError(751)) \
    X(D3DERR_LIGHTNOTINTHISVIEWPORT, plat::DisplayError(752)) \
    X(D3DERR_SCENE_IN_SCENE, plat::DisplayError(760)) \
    X(D3DERR_SCENE_NOT_IN_SCENE, plat::DisplayError(761)) \
    X(D3DERR_SCENE_BEGIN_FAILED, plat::DisplayError(762)) \
    X(D3DERR_SCENE_END_FAILED, plat::DisplayError(763)) \
    X(D3DERR_INBEGIN, plat::DisplayError(770)) \
    X(D3DERR_NOTINBEGIN, plat::DisplayError(771)) \
    X(D3DERR_NOVIEWPORTS, plat::DisplayError(772)) \
    X(D3DERR_VIEWPORTDATANOTSET, plat::DisplayError(773)) \
    X(D3DERR_VIEWPORTHASNODEVICE, plat::DisplayError(774)) \
    X(D3DERR_NOCURRENTVIEWPORT, plat::DisplayError(775)) \
    X(D3DERR_INVALIDVERTEXFORMAT, plat::DisplayError(2048)) \
    X(D3DERR_COLORKEYATTACHED, plat::DisplayError(2050)) \
    X(D3DERR_VERTEXBUFFEROPTIMIZED, plat::DisplayError(2060)) \
    X(D3DERR_VBUF_CREATE_FAILED, plat::DisplayError(2061)) \
    X(D3DERR_VERTEXBUFFERLOCKED, plat::DisplayError(2062)) \
    X(D3DERR_VERTEXBUFFERUNLOCKFAILED, plat::DisplayError(2063)) \
    X(D3DERR_ZBUFFER_NOTPRESENT, plat::DisplayError(2070)) \
    X(D3DERR_STENCILBUFFER_NOTPRESENT, plat::DisplayError(2071)) \
    X(D3DERR_WRONGTEXTUREFORMAT, plat::DisplayError(2072)) \
    X(D3DERR_UNSUPPORTEDCOLOROPERATION, plat::DisplayError(2073)) \
    X(D3DERR_UNSUPPORTEDCOLORARG, plat::DisplayError(2074)) \
    X(D3DERR_UNSUPPORTEDALPHAOPERATION, plat::DisplayError(2075)) \
    X(D3DERR_UNSUPPORTEDALPHAARG, plat::DisplayError(2076)) \
    X(D3DERR_TOOMANYOPERATIONS, plat::DisplayError(2077)) \
    X(D3DERR_CONFLICTINGTEXTUREFILTER, plat::DisplayError(2078)) \
    X(D3DERR_UNSUPPORTEDFACTORVALUE, plat::DisplayError(2079)) \
    X(D3DERR_CONFLICTINGRENDERSTATE, plat::DisplayError(2081)) \
    X(D3DERR_UNSUPPORTEDTEXTUREFILTER, plat::DisplayError(2082)) \
    X(D3DERR_TOOMANYPRIMITIVES, plat::DisplayError(2083)) \
    X(D3DERR_INVALIDMATRIX, plat::DisplayError(2084)) \
    X(D3DERR_TOOMANYVERTICES, plat::DisplayError(2085)) \
    X(D3DERR_CONFLICTINGTEXTUREPALETTE, plat::DisplayError(2086)) \
    X(D3DERR_INVALIDSTATEBLOCK, plat::DisplayError(2100)) \
    X(D3DERR_INBEGINSTATEBLOCK, plat::DisplayError(2101)) \
    X(D3DERR_NOTINBEGINSTATEBLOCK, plat::DisplayError(2102))

// Some of these share a code; who looks a name up by its code finds the last one.
#define DIRECTINPUT_ERRORS(X) \
    X(DIERR_OLDDIRECTINPUTVERSION, static_cast<HRESULT>(0x8007047E)) \
    X(DIERR_BETADIRECTINPUTVERSION, static_cast<HRESULT>(0x80070481)) \
    X(DIERR_BADDRIVERVER, static_cast<HRESULT>(0x80070077)) \
    X(DIERR_DEVICENOTREG, static_cast<HRESULT>(0x80040154)) \
    X(DIERR_NOTFOUND, static_cast<HRESULT>(0x80070002)) \
    X(DIERR_OBJECTNOTFOUND, static_cast<HRESULT>(0x80070002)) \
    X(DIERR_INVALIDPARAM, static_cast<HRESULT>(0x80070057)) \
    X(DIERR_NOINTERFACE, static_cast<HRESULT>(0x80004002)) \
    X(DIERR_GENERIC, static_cast<HRESULT>(0x80004005)) \
    X(DIERR_OUTOFMEMORY, static_cast<HRESULT>(0x8007000E)) \
    X(DIERR_UNSUPPORTED, static_cast<HRESULT>(0x80004001)) \
    X(DIERR_NOTINITIALIZED, static_cast<HRESULT>(0x80070015)) \
    X(DIERR_ALREADYINITIALIZED, static_cast<HRESULT>(0x800704DF)) \
    X(DIERR_NOAGGREGATION, static_cast<HRESULT>(0x80040110)) \
    X(DIERR_OTHERAPPHASPRIO, static_cast<HRESULT>(0x80070005)) \
    X(DIERR_INPUTLOST, static_cast<HRESULT>(0x8007001E)) \
    X(DIERR_ACQUIRED, static_cast<HRESULT>(0x800700AA)) \
    X(DIERR_NOTACQUIRED, static_cast<HRESULT>(0x8007000C)) \
    X(DIERR_READONLY, static_cast<HRESULT>(0x80070005)) \
    X(DIERR_HANDLEEXISTS, static_cast<HRESULT>(0x80070005)) \
    X(DIERR_INSUFFICIENTPRIVS, static_cast<HRESULT>(0x80040200)) \
    X(DIERR_DEVICEFULL, static_cast<HRESULT>(0x80040201)) \
    X(DIERR_MOREDATA, static_cast<HRESULT>(0x80040202)) \
    X(DIERR_NOTDOWNLOADED, static_cast<HRESULT>(0x80040203)) \
    X(DIERR_HASEFFECTS, static_cast<HRESULT>(0x80040204)) \
    X(DIERR_NOTEXCLUSIVEACQUIRED, static_cast<HRESULT>(0x80040205)) \
    X(DIERR_NOTBUFFERED, static_cast<HRESULT>(0x80040207)) \
    X(DIERR_EFFECTPLAYING, static_cast<HRESULT>(0x80040208))
// clang-format on

#define PLAT_ERROR_CONSTANT(name, code) constexpr HRESULT name = code;
DIRECTDRAW_ERRORS(PLAT_ERROR_CONSTANT)
DIRECT3D_ERRORS(PLAT_ERROR_CONSTANT)
DIRECTINPUT_ERRORS(PLAT_ERROR_CONSTANT)
#undef PLAT_ERROR_CONSTANT

constexpr HRESULT DD_OK = 0;
constexpr HRESULT D3D_OK = 0;
constexpr HRESULT DI_OK = 0;
constexpr HRESULT DI_BUFFEROVERFLOW = 1;
