namespace Vantrel.Core.AssetSystem;

/// <summary>A package's own description.</summary>
public sealed class ModPackageInfo
{
    public const string FileName = "package.json";

    /// <summary>The <see cref="buildTarget"/> of packages that run everywhere.</summary>
    public const string Universal = "Universal";

    /// <summary>Prefix of the GUIDs for archives without one of their own.</summary>
    public const string AnonymousPrefix = "_old_pkg_";

    /// <summary>The <see cref="supportURL"/> of packages that the game exports, always as the first version.</summary>
    public const string ExportedByGame = "Hullsmith";

    public string modName = "";
    public PackageLocalizedName localizedModName = new();
    public string description = "";
    public PackageLocalizedName localizedDescription = new();

    /// <summary>Name of the author, for players to see. Packages of the game itself have none.</summary>
    public string author = "";
    public string supportURL = "";
    public int modVersion;

    /// <summary>Platform of the package's bundles: "StandaloneWindows64", "Android", "iOS", or <see cref="Universal"/>.</summary>
    public string buildTarget = "";
    public string buildEngineVersion = "";
    public string uuid = "";

    /// <summary>Identifies the package: dependencies name it by this GUID, and its content refers to it.</summary>
    public string guid = "";

    /// <summary>File time in steps of 100 ns since 1601; 0 if unknown.</summary>
    public long createdTime;
    public bool shipIsHidden;
    public EUShipClientVersion shipClientVersion;
    public EUShipRenderPipline shipRenderPipline;
    public List<string> imgUrls = [];
    public List<ModFileManifest> fileManifests = [];
    public List<ModPackageDependencyData> dependencies = [];
    public List<PackageSocialLink> socialLinks = [];

    /// <summary>Contents of the package, so that players who lack one can be told where to find it.</summary>
    public List<PackageContent> contents = [];

    /// <summary>The package's name in a language.</summary>
    public string GetModMame(string lang) => localizedModName.GetDisplayName(lang) is { Length: > 0 } name ? name : modName;

    public string GetDescription(string lang) => localizedDescription.GetDisplayName(lang) is { Length: > 0 } text ? text : description;

    /// <summary>Gets the platform of the package's bundles. False for any other target, such as that of a package that runs everywhere.</summary>
    public bool TryGetPlatform(out RuntimePlatform platform)
    {
        platform = buildTarget switch
        {
            "StandaloneWindows64" => RuntimePlatform.WindowsPlayer,
            "Android" => RuntimePlatform.Android,
            "iOS" => RuntimePlatform.IPhonePlayer,
            _ => RuntimePlatform.None
        };
        return platform != RuntimePlatform.None;
    }
}

/// <summary>Platforms for which packages are built.</summary>
public enum RuntimePlatform { None = 0, WindowsPlayer = 2, IPhonePlayer = 8, Android = 11 }

/// <summary>Which edition of the game may receive a package.</summary>
public enum EUShipClientVersion { All = 0, Common = 1, Definition = 2 }

public enum EUShipRenderPipline { All = 0, Rpn = 1, Hdrp = 2 }

/// <summary>A text with translations of its own.</summary>
public sealed class PackageLocalizedName
{
    public string defaultName = "";
    public List<PackageItemLocalizedName> items = [];

    /// <param name="lang">Such as "DE".</param>
    public string GetDisplayName(string lang) => items.Find(item => item.lang == lang)?.localizedName ?? defaultName;
}

public sealed class PackageItemLocalizedName
{
    public string lang = "";
    public string localizedName = "";
}

/// <summary>Dependencies of a bundle on others in its package. The short names keep long lists short.</summary>
public sealed class ModFileManifest
{
    /// <summary>The bundle's file name.</summary>
    public string n = "";

    /// <summary>The hash of the bundle's file.</summary>
    public string h = "";

    /// <summary>File names of the bundles that it refers to.</summary>
    public string[] d = [];
}

/// <summary>An item of a package that others may request by its own GUID.</summary>
public sealed class PackageContent
{
    public const string Vehicle = "vehicle", Map = "map", Part = "part", MapItem = "mapItem";

    public string kind = "", guid = "";

    /// <summary>Only for vehicles and maps, not for parts and map items.</summary>
    public int version;
    public string name = "";

    /// <summary>Only for vehicles.</summary>
    public string type = "", nation = "";
    public int rank;
}

/// <summary>A package that must be installed, too.</summary>
public sealed class ModPackageDependencyData
{
    /// <summary>The package's name, for messages to the player.</summary>
    public string packageName = "";
    public string packageGuid = "";
    public int packageMiniVersion;
}

public enum EUSocialType { BiliBili = 0, YouTube = 1, Twitter = 2, CustomWeb = 99 }

public sealed class PackageSocialLink
{
    public EUSocialType socialType;
    public string socialLink = "";
}
