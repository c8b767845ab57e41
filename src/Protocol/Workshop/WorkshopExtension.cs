using System.IO.Hashing;
using Vantrel.Core.AssetSystem;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Extension;

/// <summary>Converts a package's own description to that of the workshop.</summary>
public static class WorkshopExtension
{
    /// <summary>Texts of the package templates. They count as missing, since the author has not replaced them.</summary>
    private const string TemplateName = "Default Mod", TemplateDescription = "The Description of the mod", TemplateAuthor = "Your Name";

    /// <summary>Chinese for "paid", "free" and "genuine": words of people who sell what is not theirs.</summary>
    private static readonly string[] WordsOfTrade = ["付费", "免费", "正版"];

    /// <param name="archive">The archive's present file.</param>
    /// <param name="fileName">The file name that players see. It also names a package without a name of its own.</param>
    public static SharedModPackageInfoConfig ToWorkshop(this ModPackageInfo info, FileInfo archive, string fileName)
    {
        var config = new SharedModPackageInfoConfig
        {
            ModPackageFileName = fileName,
            DisplayName = ToShared(info.modName is "" or TemplateName ? Path.GetFileNameWithoutExtension(fileName) : info.modName, info.localizedModName, PlayerText.CleanLine),
            Description = ToShared(info.description == TemplateDescription || WordsOfTrade.Any(info.description.Contains) ? "" : info.description, info.localizedDescription, static text => text),
            Author = PlayerText.CleanLine(info.author) is var author and not ("" or TemplateAuthor) ? author : "Nameless",
            FileMeta = new ModPackageFileMeta
            {
                Guid = info.GetGuid(archive),
                Platform = LobbyExtension.ToWorkshop(info.buildTarget),
                Version = info.modVersion
            },
            CreatedTime = info.createdTime >= 1 ? info.createdTime : archive.CreationTimeUtc.ToFileTimeUtc(),
            ClientVersion = Shifted<ClientVersion>((int)info.shipClientVersion),
            RenderPipline = Shifted<RenderPipline>((int)info.shipRenderPipline),
            IsHidden = info.shipIsHidden
        };
        config.ImgUrls.AddRange(info.imgUrls);
        config.Dependencies.AddRange(info.dependencies.Select(static needed => new SharedContent { Guid = needed.packageGuid, Version = needed.packageMiniVersion }));
        config.Contents.AddRange(info.contents.Select(static content => new SharedContent { Guid = content.guid, Version = content.version }));
        return config;
    }

    /// <summary>The package's own GUID, or one that is always the same for the same archive.</summary>
    public static string GetGuid(this ModPackageInfo info, FileInfo archive)
    {
        if (info.guid.Trim() is { Length: > 0 } own)
            return own;

        using FileStream file = archive.OpenRead();
        var hash = new XxHash32();
        hash.Append(file);
        return $"{ModPackageInfo.AnonymousPrefix}{hash.GetCurrentHashAsUInt32()}";
    }

    private static SharedLocalizedName ToShared(string text, PackageLocalizedName translations, Func<string, string> clean)
    {
        var shared = new SharedLocalizedName { DefaultName = clean(text) };
        shared.Items.AddRange(translations.items.Select(item => new SharedItemLocalizedName { Lang = item.lang, LocalizedName = clean(item.localizedName) }));
        return shared;
    }

    // The workshop's enums have one more value in front, for unspecified.
    private static T Shifted<T>(int value) where T : struct, Enum => Enum.IsDefined((T)(object)(value + 1)) ? (T)(object)(value + 1) : default;
}
