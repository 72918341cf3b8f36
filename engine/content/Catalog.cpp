/*
 * Turns the JSON of a catalog into checked descriptions of bundles and keys. Catalog::Read parses
 * the text, fills the fields through the Describe methods, checks the values and only then derives
 * the URL of each bundle. A catalog with any error is logged and rejected as a whole, so callers
 * get either a completely checked catalog or null.
 */
#include "engine/content/Catalog.h"

#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <algorithm>

namespace engine {

std::span<const EnumName> NamesOf(ContentType) {
    // The array must be static, because the returned span only points to it.
    static constexpr EnumName names[] = {{0, "scene"}, {1, "template"}, {2, "texture"}, {3, "sprite"}, {4, "material"}, {5, "clip"}, {6, "data"}};
    return names;
}

void ContentBundle::Describe(Fields& fields) {
    // These texts are the names in the JSON, so changing one changes the file format. `url` is not
    // among them, because Catalog::Read derives it from `file`.
    fields("name", name)("file", file)("size", size)("sha256", sha256)("needs", dependencies)("isBuiltIn", isBuiltIn);
}
void ContentLocation::Describe(Fields& fields) { fields("key", key)("type", type)("path", path)("bundle", bundle); }
void Catalog::Describe(Fields& fields) { fields("bundles", bundles)("keys", keys); }

static bool IsBundleName(const std::string& name) {
    constexpr size_t maxLength = 100;
    // Dots and slashes are excluded, so a name can't form a path. The parameter is unsigned
    // because std::isalnum must not get a negative value, and the limit of 128 keeps letters of
    // other locales out.
    const auto isAllowed = [](unsigned char c) { return c < 128 && (std::isalnum(c) || c == '_' || c == '-'); };
    return !name.empty() && name.size() <= maxLength && std::all_of(name.begin(), name.end(), isAllowed);
}

// Capital digits are rejected, because BundleCache compares hashes as text.
static bool IsSha256(const std::string& text) { return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string::npos; }

// Returns a description of the first problem, or an empty text. A catalog comes from a server, and its names become names of files on this
// device. So a name must never lead to another folder.
static std::string FindProblem(const Catalog& catalog) {
    for (const ContentBundle& bundle : catalog.bundles) {
        const bool isValid = IsBundleName(bundle.name) && IsSafeRelativePath(bundle.file) && bundle.size > 0 && IsSha256(bundle.sha256);
        if (!isValid) return "the bundle \"" + bundle.name + "\" is not described soundly";
    }
    for (const ContentLocation& location : catalog.keys) {
        const bool isValid = !location.key.empty() && IsSafeRelativePath(location.path);
        if (!isValid) return "the key \"" + location.key + "\" leads to no usable path";
    }
    return {};
}

std::shared_ptr<const Catalog> Catalog::Read(const std::string& json, const std::string& url) {
    const auto catalog = std::make_shared<Catalog>();
    FieldReader reader("the catalog " + url);
    const ParsedJson parsed = ParseJson(json);
    if (!parsed) reader.Fail(parsed.error);
    else if (!parsed.value.IsObject()) reader.Fail("this is no catalog");
    else reader.Read(parsed.value, *catalog);

    // The content is only checked if everything could be read. Otherwise a field that failed to
    // load would cause a second, misleading error.
    if (reader.errors.empty()) {
        const std::string problem = FindProblem(*catalog);
        if (!problem.empty()) reader.Fail(problem);
    }
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;

    catalog->url = url;
    // This has to follow the check, which covers `file` but not the resulting URL.
    for (ContentBundle& bundle : catalog->bundles) bundle.url = ResolveUrl(url, bundle.file);
    return catalog;
}

const ContentBundle* Catalog::FindBundle(const std::string& name) const {
    const auto found = std::find_if(bundles.begin(), bundles.end(), [&](const ContentBundle& bundle) { return bundle.name == name; });
    // The pointer leads into `bundles`, so it must not be used after the catalog is destroyed. If
    // several bundles have the name, the first one is returned.
    return found == bundles.end() ? nullptr : &*found;
}

std::string ResolveUrl(const std::string& baseUrl, const std::string& urlOrPath) {
    const bool isCompleteUrl = urlOrPath.find("://") != std::string::npos;
    if (isCompleteUrl) return urlOrPath;
    // Keeps everything up to the last slash: "a/b/catalog.json" and "cars.bundle" give
    // "a/b/cars.bundle". Without a slash, npos + 1 is 0, so the base folder is empty.
    const std::string baseFolder = baseUrl.substr(0, baseUrl.rfind('/') + 1);
    return baseFolder + urlOrPath;
}

} // namespace engine
