/*
 * Turns rows of the workshop's package list into entries that can be filtered and shown. From is
 * the way in: it rejects incomplete rows, shortens long texts and gathers the rest in Config. The
 * filters then compare a client or wanted content with Config, and ToQueryInfo reduces an entry to
 * one language for display. Nothing here changes an entry after From has filled it.
 */
using GServerCrossPlatformGameImplSharedLibs.Message;
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>One build of a package in the cached list.</summary>
public sealed class WorkshopMirrorEntry
{
    /// <summary>
    /// From sets FileMeta, DisplayName and Description. Matches and ToQueryInfo use them without a
    /// null check, so an entry built in any other way must set them too.
    /// </summary>
    public required SharedModPackageInfoConfig Config { get; init; }

    /// <summary>
    /// Counted in chars, and applied to the default text and each translation separately, not to
    /// their sum.
    /// </summary>
    internal const int MaxDescriptionLength = 8192;

    /// <summary>Size of the archive in bytes.</summary>
    public long Size { get; init; }
    /// <summary>
    /// Taken from the package's half of the row, whereas Size belongs to the build.
    /// </summary>
    public double RankScore { get; init; }

    /// <summary>Converts a row of the list. Null if essential parts of the row are missing.</summary>
    public static WorkshopMirrorEntry? From(JsonListFullRow? row)
    {
        // Also rejects a null or empty GUID, since the build could not be identified without one.
        if (row is not { main: { } main, version: { guid.Length: > 0 } version })
            return null;

        var config = new SharedModPackageInfoConfig
        {
            ModPackageFileName = version.fileName,
            DisplayName = ToShared(version.displayName, main.displayName, MessageBounds.DISPLAY_NAME),
            Description = ToShared(version.description, main.description, MaxDescriptionLength),
            Author = Cut(main.author, MessageBounds.DISPLAY_NAME),
            OwnerEmail = main.ownerEmail,
            FileMeta = new ModPackageFileMeta { Guid = version.guid, Version = version.version, Platform = LobbyExtension.FromWire<Platform>(version.platform) },
            CreatedTime = main.createdTimeMs,
            ClientVersion = LobbyExtension.FromWire<ClientVersion>(version.clientVersion),
            RenderPipline = LobbyExtension.FromWire<RenderPipline>(version.renderPipeline),
            EngineVersion = LobbyExtension.FromWire<EngineVersion>(version.targetEngine)
        };
        config.ImgUrls.AddRange(main.imgUrls.Where(static url => !string.IsNullOrEmpty(url)));
        config.Contents.AddRange(version.contents.Select(ToShared));
        config.Dependencies.AddRange(version.dependencies.Select(ToShared));
        return new WorkshopMirrorEntry { Config = config, Size = version.size, RankScore = main.rankScore };
    }

    /// <summary>Whether the build is for this type of client.</summary>
    public bool Matches(ClientMeta meta) =>
        Config.FileMeta!.Platform == meta.Platform
        && (Config.ClientVersion == ClientVersion.ClientVersionAll || Config.ClientVersion == meta.ClientVersion)
        && (Config.RenderPipline == RenderPipline.RenderPiplineAll || Config.RenderPipline == meta.RenderPipline);

    /// <summary>
    /// GUID and version must both be equal; an empty request matches nothing.
    /// </summary>
    public bool HasAnyContent(IReadOnlyList<SharedContent> contents) =>
        Config.Contents.Exists(own => contents.Any(wanted => wanted.Guid == own.Guid && wanted.Version == own.Version));

    /// <summary>Finds the first item that the package contains in another version than the requested one. Returns both versions.</summary>
    public (int Wanted, int Here)? FindOtherVersion(IReadOnlyList<SharedContent> contents)
    {
        foreach (SharedContent own in Config.Contents)
        {
            // If version 3 of an item is wanted and the package has version 2, this returns (3,
            // 2). Items that were not requested, or have the same version, are passed over.
            if (contents.FirstOrDefault(wanted => wanted.Guid == own.Guid && wanted.Version != own.Version) is { } wanted)
                return (wanted.Version, own.Version);
        }

        return null;
    }

    public ModPackageQueryInfo ToQueryInfo(string lang)
    {
        // The size is capped before the cast: 3,000,000,000 bytes become 2,147,483,647 instead of
        // wrapping to a negative number.
        var info = new ModPackageQueryInfo
        {
            DisplayName = Config.DisplayName!.GetDisplayName(lang),
            Description = Config.Description!.GetDisplayName(lang),
            Author = Config.Author,
            FileMeta = Config.FileMeta,
            FileSize = (int)Math.Min(Size, int.MaxValue)
        };
        // The lists are copied, so adding to the result's lists leaves Config as it was.
        info.ImgUrls.AddRange(Config.ImgUrls);
        info.Dependencies.AddRange(Config.Dependencies);
        return info;
    }

    /// <summary>Limits the length of untrusted texts: very long ones would take seconds to display in lists.</summary>
    internal static string Cut(string? text, int longest) => text is null ? "" : text.Length <= longest ? text : text[..longest];

    private static SharedContent ToShared(JsonSharedContent content) => new() { Guid = content.guid, Version = content.version };

    /// <summary>The text of the version, or else that of the package.</summary>
    private static SharedLocalizedName ToShared(JsonLocalizedName? own, JsonLocalizedName? general, int longest)
    {
        // One source is used as a whole, and languages are not merged: a version with only a
        // German text hides all texts of the package. If both are missing, the result is an empty
        // name, not null.
        JsonLocalizedName? name = IsEmpty(own) ? general : own;
        var shared = new SharedLocalizedName { DefaultName = Cut(name?.defaultName, longest) };
        foreach (JsonLocalizedItem? item in name?.items ?? [])
        {
            if (item is not null)
                shared.Items.Add(new SharedItemLocalizedName { Lang = item.lang, LocalizedName = Cut(item.localizedName, longest) });
        }

        return shared;
    }

    /// <summary>
    /// A single translation with text is enough to count as not empty, even if the default is "".
    /// Null items are tolerated.
    /// </summary>
    private static bool IsEmpty(JsonLocalizedName? name) =>
        name is null || (name.defaultName.Length == 0 && !name.items.Exists(static item => !string.IsNullOrEmpty(item?.localizedName)));
}
