#include "fileio/pelmo/wpc_source.h"

#include <cmath>

#include "platform/system/text_encoding.h"

double WpcSource::Double() {
    const double value = Holds(sizeof(double)) ? reader_.ReadDouble() : 0;
    sound_ = sound_ && std::isfinite(value);
    return sound_ ? value : 0;
}

std::string WpcSource::Text(std::size_t length) {
    const std::vector<std::uint8_t> bytes = Bytes(length);
    return TextToUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void WpcSource::Pass(std::string_view fields) {
    for (const char field : fields) {
        switch (field) {
            case 'w':
                PassBytes(4);
                break;
            case 'd':
                PassBytes(8);
                break;
            case 's':
                PassBytes(Byte());
                break;
            case 'z':
                while (Byte() != 0) continue;
                break;
            default:
                PassBytes(1);
        }
    }
}
