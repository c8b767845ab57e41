/*
 * Answers web requests about packages, mostly from the list that Catalogue caches. The database is
 * read only for what that list lacks: review figures, stored files, older builds and a package's
 * full texts. MapPackages registers the handlers, which pick entries and turn them into JSON
 * objects. RowOf works the other way round: Catalogue calls it while it builds the list, so that
 * the full list goes out as finished rows. NameOf and PicturesOf also serve the UDP link, which
 * keeps texts and picture links alike on both ways. Nothing here holds state between requests.
 */
using System.Globalization;
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using Vantrel.Core.AssetSystem;
using WorkshopNetwork.Common;

namespace Vantrel.Server;

/// <summary>The games' requests about packages. Guests get the same answers as players.</summary>
public static class PackageEndpoints
{
    /// <summary>
    /// Caps the featured cards, the showcase items and the builds in a package's history.
    /// </summary>
    private const int MaxPerRequest = 100;

    public static void MapPackages(this IEndpointRouteBuilder endpoints)
    {
        // The version is a hash over the configurations and picture ids in list order. New votes
        // therefore change it only if they move an entry.
        endpoints.MapGet(WebPaths.PackageListVersion, static async (Catalogue catalogue) =>
            Reply.Of(new JsonListVersionContent { version = (await catalogue.GetAsync()).Version }));
        // No entry is serialized here: the rows were written when the list was built, and stay the
        // same bytes until the next build.
        endpoints.MapGet(WebPaths.PackageListFull, static async (Catalogue catalogue) =>
            new PackageListReply((await catalogue.GetAsync()).Entries.Select(static entry => entry.Row)));
        // Blocked packages are missing from the entries of the list, so games learn about them
        // only from these GUIDs, which are in ordinal order.
        endpoints.MapGet(WebPaths.PackagesBlocked, static async (Catalogue catalogue) => Reply.Of(new JsonBlockListContent { guids = (await catalogue.GetAsync()).Blocked }));

        endpoints.MapGet(WebPaths.PackagesPreinstall, static async (string? platform, string? clientVersion, Catalogue catalogue) =>
        {
            // This request names no render pipeline. Suits would compare the unset value with each
            // package, so platform and client version are compared by hand below.
            var client = new ClientMeta { Platform = LobbyExtension.FromWire<Platform>(platform), ClientVersion = LobbyExtension.FromWire<ClientVersion>(clientVersion) };
            // Taken before the filter by client, so "configured" tells whether any platform has a
            // preinstalled package. If the only one is for another platform, the answer is true
            // with an empty list of GUIDs.
            List<CatalogueEntry> all = (await catalogue.GetAsync()).Entries.FindAll(static entry => entry.Package.IsPreinstalled);
            return Reply.Of(new PreinstallConfig
            {
                configured = all.Count > 0,
                guids = [.. all.Where(entry => entry.Build.Platform == client.Platform
                    && (entry.Config.ClientVersion == ClientVersion.ClientVersionAll || entry.Config.ClientVersion == client.ClientVersion))
                    .Select(static entry => entry.Package.Guid)]
            });
        });

        // Gives the file of one exact build, which need not be the newest.
        endpoints.MapGet(WebPaths.PackageDownload, static async (string guid, int version, int platform, ServerDb db, Catalogue catalogue) =>
        {
            // The catalogue only vouches that the package is listed for this platform, whatever
            // the version, so older builds can be fetched as long as the package is listed.
            // FindAsync takes the parts of the key in the order of the entity: GUID, platform,
            // version. The last pattern refuses a missing file as well as a blocked one.
            if ((await catalogue.GetAsync()).Find(guid, (Platform)platform) is not { } entry
                || await db.Set<PackageBuild>().FindAsync(guid, (Platform)platform, version) is not { } build
                || await db.Set<StoredFile>().FindAsync(build.FileId) is not { IsBlocked: false } file)
                return Reply.Refuse(WebCode.PackageNotFound);
            return Reply.Of(new JsonDownloadUrlContent { resourceId = file.Id, fileName = file.Name, xxHash32 = file.XxHash32, size = file.Size });
        });

        // Featured packages that suit the client, in list order, thus those with the best votes
        // first.
        endpoints.MapGet(WebPaths.PackagesFeatured,
            static async (int? limit, string? lang, string? platform, string? clientVersion, string? renderPipeline, ServerDb db, Catalogue catalogue) =>
        {
            var client = new ClientMeta
            {
                Platform = LobbyExtension.FromWire<Platform>(platform),
                ClientVersion = LobbyExtension.FromWire<ClientVersion>(clientVersion),
                RenderPipline = LobbyExtension.FromWire<RenderPipline>(renderPipeline)
            };
            // The limit applies after the filter, so unsuitable packages take no places. No limit
            // gives 24, 0 or -5 gives 1, and 500 gives 100. Suits demands the client's platform,
            // and the list has one entry for each package and platform, so no package comes twice.
            List<CatalogueEntry> featured = [.. (await catalogue.GetAsync()).Entries.Where(entry => entry.Package.IsFeatured && entry.Suits(client))
                .Take(Math.Clamp(limit ?? 24, 1, MaxPerRequest))];
            // One query for all cards. The result has an entry for each GUID asked for, so the
            // indexers below cannot miss.
            Dictionary<string, ModpackDetailReview> reviews = await ReviewsAsync(db, featured.ConvertAll(static entry => entry.Package.Guid));
            return Reply.Of(new JsonFeaturedContent
            {
                items = featured.ConvertAll(entry => new JsonFeaturedCard
                {
                    guid = entry.Package.Guid,
                    displayName = NameOf(entry.Config.DisplayName, lang),
                    description = NameOf(entry.Config.Description, lang),
                    author = entry.Config.Author,
                    coverImageId = entry.Package.PictureIds.FirstOrDefault() ?? "",
                    recommendationRate = reviews[entry.Package.Guid].recommendationRate,
                    totalReviews = reviews[entry.Package.Guid].totalReviews
                })
            });
        });

        // Answers in list order, not in the order of the request, and leaves out GUIDs that are
        // not listed.
        endpoints.MapPost(WebPaths.PackageShowcases, static async (ShowcaseBatchRequest request, ServerDb db, Catalogue catalogue) =>
        {
            HashSet<string> guids = [.. request.guids];
            // A package has one entry for each platform. Without DistinctBy, one with three
            // platforms would take three of the hundred places; now its best-placed entry stands
            // for it.
            List<CatalogueEntry> asked = [.. (await catalogue.GetAsync()).Entries.Where(entry => guids.Contains(entry.Package.Guid))
                .DistinctBy(static entry => entry.Package.Guid).Take(MaxPerRequest)];
            Dictionary<string, ModpackDetailReview> reviews = await ReviewsAsync(db, asked.ConvertAll(static entry => entry.Package.Guid));
            return Reply.Of(new ShowcaseBatchResponse
            {
                items = asked.ConvertAll(entry => new ShowcaseBatchItem
                {
                    guid = entry.Package.Guid,
                    title = NameOf(entry.Config.DisplayName, request.lang),
                    description = NameOf(entry.Config.Description, request.lang),
                    coverImageId = entry.Package.PictureIds.FirstOrDefault() ?? "",
                    tags = entry.Package.Tags,
                    hasShowcase = entry.Package.PictureIds.Count > 0,
                    recommendationRate = reviews[entry.Package.Guid].recommendationRate,
                    totalReviews = reviews[entry.Package.Guid].totalReviews
                })
            });
        });

        // The address depends on the request, as links to pictures are built from it.
        endpoints.MapGet(WebPaths.PackageDetail, static async (string guid, string? lang, HttpContext context, ServerAddress address, ServerDb db, Catalogue catalogue) =>
            await DescribeAsync(guid, lang, address.For(context), db, catalogue) is { } detail ? Reply.Of(detail) : Reply.Refuse(WebCode.PackageNotFound));

        endpoints.MapPost(WebPaths.ReviewScore, static async (ReviewScoreRequest request, ServerDb db) =>
        {
            // The rate is a percentage, and 20 brings it to a scale from 0 to 5: three good
            // reviews of four give 75, thus 3.75. The id is not looked up in the catalogue, so an
            // unlisted package gets an answer, too.
            ModpackDetailReview review = (await ReviewsAsync(db, [request.targetId]))[request.targetId];
            return Reply.Of(new ReviewScoreContent { score = review.recommendationRate / 20, totalReviews = review.totalReviews });
        });
    }

    /// <summary>The details for a package's page. Null if players cannot get the package.</summary>
    public static async Task<ModpackDetail?> DescribeAsync(string guid, string? lang, string baseUrl, ServerDb db, Catalogue catalogue)
    {
        // One entry for each platform. There is none if the package is blocked, or if its builds
        // are hidden and it is not preinstalled.
        List<CatalogueEntry> current = (await catalogue.GetAsync()).Entries.FindAll(entry => entry.Package.Guid == guid);
        if (current.Count == 0)
            return null;

        // The entries of one GUID share the same Package object, so the first serves for all
        // platforms.
        Package package = current[0].Package;
        // The newest builds of all platforms together, by date and not by version. Contents is
        // left out of the selection because only the latest build's is shown, and that build is
        // loaded separately below.
        List<PackageBuild> builds = await db.Set<PackageBuild>().Where(build => build.Guid == guid).OrderByDescending(build => build.CreatedAt).Take(MaxPerRequest)
            .Select(static build => new PackageBuild
            {
                Guid = build.Guid,
                Version = build.Version,
                Platform = build.Platform,
                FileId = build.FileId,
                Size = build.Size,
                Config = build.Config,
                Changelog = build.Changelog,
                CreatedAt = build.CreatedAt
            })
            .ToListAsync();
        // The entry in the list will not do: its texts are shortened, and its build has neither
        // the raw configuration nor the contents. The best-placed platform supplies the texts and
        // vehicles of the page.
        PackageBuild? latest = await db.Set<PackageBuild>().FindAsync(guid, current[0].Build.Platform, current[0].Build.Version);
        // The list may be some minutes old, so the build can be gone from the database by now.
        if (latest is null)
            return null;

        // Read anew from the database, so the description has its full length here.
        SharedModPackageInfoConfig config = Wire.Read<SharedModPackageInfoConfig>(latest.Config);
        // The page gets pictures in two forms: complete links in imgUrls, and ids in the showcase,
        // where the first picture is the cover and the rest are the gallery. A single picture
        // leaves the gallery empty.
        return new ModpackDetail
        {
            guid = guid,
            displayName = NameOf(config.DisplayName, lang),
            description = NameOf(config.Description, lang),
            author = config.Author,
            imgUrls = PicturesOf(package, config, baseUrl),
            supportedPlatforms = current.ConvertAll(static entry => entry.Build.Platform.ToWireString()),
            versions = builds.ConvertAll(build => VersionOf(build, current)),
            createdTime = package.CreatedAt,
            updatedTime = package.UpdatedAt,
            showcase = new ModpackDetailShowcase
            {
                coverImageId = package.PictureIds.FirstOrDefault() ?? "",
                galleryImageIds = [.. package.PictureIds.Skip(1)],
                availableLocales = [.. config.DisplayName?.Items.Select(static item => item.Lang) ?? []],
                tags = package.Tags
            },
            vehicles = [.. (WebJson.Read<List<PackageContent>>(latest.Contents) ?? [])
                .Where(static content => content.kind == PackageContent.Vehicle).Select(static vehicle => new ModpackDetailVehicle
            {
                guid = vehicle.guid,
                displayName = vehicle.name,
                type = vehicle.type,
                nation = vehicle.nation,
                rank = vehicle.rank
            })],
            reviewSummary = (await ReviewsAsync(db, [guid]))[guid]
        };
    }

    /// <summary>Review figures for each GUID, also for packages without reviews.</summary>
    public static async Task<Dictionary<string, ModpackDetailReview>> ReviewsAsync(ServerDb db, List<string> guids)
    {
        // A package without reviews forms no group and is missing from this result, so the next
        // step goes through the GUIDs instead of the groups.
        var counts = await db.Set<PackageReview>().Where(review => guids.Contains(review.Guid)).GroupBy(review => review.Guid)
            .Select(group => new { Guid = group.Key, All = group.Count(), Good = group.Sum(review => review.IsYes ? 1 : 0) }).ToListAsync();
        // Distinct is needed, since ToDictionary throws on a repeated key. A group has at least
        // one review, so the division never meets zero, and 100f keeps fractions: two good reviews
        // of three give about 66.7.
        return guids.Distinct().ToDictionary(static guid => guid, guid =>
            counts.Find(count => count.Guid == guid) is { } count
                ? new ModpackDetailReview { totalReviews = count.All, recommendationRate = 100f * count.Good / count.All }
                : new ModpackDetailReview());
    }

    /// <summary>
    /// Uploaded pictures replace the links of the configuration altogether; the two are never
    /// mixed. A slash is added after the address, so it should come without one.
    /// </summary>
    public static List<string> PicturesOf(Package package, SharedModPackageInfoConfig config, string here) =>
        package.PictureIds.Count > 0 ? package.PictureIds.ConvertAll(id => $"{here}/{WebPaths.At(WebPaths.Files, id)}") : config.ImgUrls;

    /// <param name="lang">Such as "DE" or "de-DE": packages name languages in the first way.</param>
    public static string NameOf(SharedLocalizedName? name, string? lang)
    {
        // A configuration may lack a name or a description. Callers get an empty text and need no
        // check of their own.
        if (name is null)
            return "";
        lang ??= "";
        // A language that GameLanguage does not know is cut at the hyphen and put in capitals, so
        // "xx-YY" is looked up as "XX". A missing or empty translation falls back to the default
        // name.
        return name.GetDisplayName(GameLanguage.Find(lang)?.Code ?? lang.Split('-')[0].ToUpperInvariant()) is { Length: > 0 } text ? text : name.DefaultName;
    }

    /// <summary>
    /// One line of the package's history.
    /// </summary>
    private static ModpackDetailVersion VersionOf(PackageBuild build, List<CatalogueEntry> current)
    {
        // A build in the current list takes its configuration from there, with indirect
        // dependencies added. Any other build is read from its own bytes and shows just the
        // dependencies that it lists itself. The query for the builds must therefore select
        // Config.
        SharedModPackageInfoConfig config = current.Find(entry => entry.Build.Version == build.Version && entry.Build.Platform == build.Platform)?.Config
            ?? Wire.Read<SharedModPackageInfoConfig>(build.Config);
        return new ModpackDetailVersion
        {
            version = build.Version,
            platform = build.Platform.ToWireString(),
            targetEngine = LobbyExtension.ToWire(config.EngineVersion) ?? "",
            clientVersion = LobbyExtension.ToWire(config.ClientVersion) ?? "",
            renderPipeline = LobbyExtension.ToWire(config.RenderPipline) ?? "",
            size = build.Size,
            changelog = build.Changelog,
            createdAt = SitePage.Timestamp(build.CreatedAt),
            dependencies = config.Dependencies.ConvertAll(static needed => new ModpackDetailDependency { guid = needed.Guid, version = needed.Version })
        };
    }

    /// <summary>
    /// Makes the row of one package on one platform. Catalogue loads builds with selected columns
    /// only, so another build property used here must be added to its query, or it silently keeps
    /// its default. The raw Config of the build is already emptied at this point; use the entry's.
    /// The rank must be final before the row is written, as it becomes part of the bytes. Catalogue
    /// also uses this method to measure a row in advance.
    /// </summary>
    public static JsonListFullRow RowOf(CatalogueEntry entry, string here) => new()
    {
        main = new JsonListFullMain
        {
            guid = entry.Package.Guid,
            displayName = ToJson(entry.Config.DisplayName),
            description = ToJson(entry.Config.Description),
            author = entry.Config.Author,
            imgUrls = PicturesOf(entry.Package, entry.Config, here),
            createdTimeMs = entry.Package.CreatedAt,
            rankScore = entry.Rank
        },
        version = new JsonListFullVersion
        {
            guid = entry.Package.Guid,
            version = entry.Build.Version,
            platform = entry.Build.Platform.ToWireString(),
            clientVersion = LobbyExtension.ToWire(entry.Config.ClientVersion) ?? "",
            renderPipeline = LobbyExtension.ToWire(entry.Config.RenderPipline) ?? "",
            targetEngine = LobbyExtension.ToWire(entry.Config.EngineVersion) ?? "",
            size = entry.Build.Size,
            xxHash32 = entry.Build.XxHash32,
            contents = entry.Config.Contents.ConvertAll(ToJson),
            dependencies = entry.Config.Dependencies.ConvertAll(ToJson),
            resourceId = entry.Build.FileId,
            fileName = entry.Config.ModPackageFileName,
            createdAt = SitePage.Timestamp(entry.Build.CreatedAt)
        }
    };

    private static JsonSharedContent ToJson(SharedContent content) => new() { guid = content.Guid, version = content.Version };

    /// <summary>
    /// A missing name becomes an object with an empty text and no translations, so games never get
    /// null here.
    /// </summary>
    private static JsonLocalizedName ToJson(SharedLocalizedName? name) => new()
    {
        defaultName = name?.DefaultName ?? "",
        items = name?.Items.ConvertAll(static item => new JsonLocalizedItem { lang = item.Lang, localizedName = item.LocalizedName }) ?? []
    };
}
