#include "platform/text/code_page.h"

#include "platform/crt.h"

namespace {

// What the bytes from 0x80 on stand for. Free places stand for themselves.
constexpr char16_t kWestern[] =
    u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ"
    u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
    u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
    u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ";
constexpr char16_t kCentralEuropean[] =
    u"€\u0081‚\u0083„…†‡\u0088‰Š‹ŚŤŽŹ\u0090‘’“”•–—\u0098™š›śťžź"
    u"\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľż"
    u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢß"
    u"ŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙";
constexpr char16_t kCyrillic[] =
    u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\u0098™љ›њќћџ"
    u"\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕї"
    u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
    u"абвгдежзийклмнопрстуфхцчшщъыьэюя";
constexpr char16_t kHebrew[] =
    u"€\u0081‚ƒ„…†‡ˆ‰\u008A‹\u008C\u008D\u008E\u008F\u0090‘’“”•–—˜™\u009A›\u009C\u009D\u009E\u009F"
    u"\u00A0¡¢£₪¥¦§¨©×«¬\u00AD®¯°±²³´µ¶·¸¹÷»¼½¾¿"
    u"\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9"
    u"Ê\u05BB\u05BC\u05BD\u05BE\u05BF\u05C0\u05C1\u05C2׃װױײ׳״\u00D9\u00DA\u00DB\u00DC\u00DD\u00DE\u00DF"
    u"אבגדהוזחטיךכלםמןנסעףפץצקרשת\u00FB\u00FC\u200E\u200F\u00FF";

const char16_t* upperHalf = kWestern;

char16_t FromByte(char byte, const char16_t* upper) {
    const auto code = static_cast<unsigned char>(byte);
    return code < 0x80 ? code : upper[code - 0x80];
}

}  // namespace

void plat::SetCodePage(int number) {
    upperHalf = number == 1250 ? kCentralEuropean : number == 1251 ? kCyrillic : number == 1255 ? kHebrew : kWestern;
}

char16_t plat::FromCodePage(char byte) {
    return FromByte(byte, upperHalf);
}

char16_t plat::FromWesternCodePage(char byte) {
    return FromByte(byte, kWestern);
}
