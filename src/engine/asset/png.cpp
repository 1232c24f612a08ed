#include "engine/asset/png.hpp"

#include <png.h>

namespace engine::asset {

namespace {

// libpng's record with its clean-up.
struct Png : png_image {
    Png() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~Png() { png_image_free(this); }
    Png(const Png&) = delete;
    Png& operator=(const Png&) = delete;
};

// The largest texture that most cards take; it also limits the memory that a file can make us allocate.
constexpr std::uint32_t largest_side = 16384;

}  // namespace

std::expected<Image, std::string> read_png(std::span<const std::uint8_t> file) {
    Png png;
    if (png_image_begin_read_from_memory(&png, file.data(), file.size()) == 0) return std::unexpected(png.message);
    if (png.width > largest_side || png.height > largest_side) return std::unexpected("the picture is too large");
    png.format = PNG_FORMAT_RGBA;
    Image image{.width = png.width, .height = png.height};
    image.pixels.resize(PNG_IMAGE_SIZE(png));
    if (png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr) == 0) return std::unexpected(png.message);
    return image;
}

std::expected<std::vector<std::uint8_t>, std::string> write_png(std::uint32_t width, std::uint32_t height,
                                                                std::span<const std::uint8_t> rgb) {
    Png png;
    png.width = width;
    png.height = height;
    png.format = PNG_FORMAT_RGB;
    // A little larger, in a tenth of the time: films write thousands.
    png.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<std::uint8_t> file(size);
    if (png_image_write_to_memory(&png, file.data(), &size, 0, rgb.data(), 0, nullptr) == 0)
        return std::unexpected(png.message);
    file.resize(size);
    return file;
}

}  // namespace engine::asset
