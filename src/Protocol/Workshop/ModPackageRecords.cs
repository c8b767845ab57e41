/*
 * Defines the records that workshop messages share: the identity of a build, references to
 * packages and items, localized texts, and two descriptions of a package. ModPackageQueryInfo has
 * plain strings in one language for lists, while SharedModPackageInfoConfig has all translations
 * and is what an upload carries. Both name their build by a ModPackageFileMeta, which compares by
 * value.
 */
using ProtoBuf;

namespace WorkshopNetwork.Common;

/// <summary>One build of a package.</summary>
[ProtoContract]
public sealed class ModPackageFileMeta : WireRecord, IEquatable<ModPackageFileMeta>
{
    [ProtoMember(1)] public string Guid { get; set; } = "";
    [ProtoMember(2)] public int Version { get; set; }
    [ProtoMember(3)] public Platform Platform { get; set; }

    /// <summary>
    /// All three values must match: version 2 for Windows and version 2 for Android are different
    /// builds. GUIDs are compared exactly, including upper and lower case.
    /// </summary>
    public bool Equals(ModPackageFileMeta? other) =>
        other != null && Guid == other.Guid && Version == other.Version && Platform == other.Platform;

    public override bool Equals(object? other) => Equals(other as ModPackageFileMeta);

    /// <summary>
    /// Must use the same values as Equals, so that equal builds get equal hashes. The properties
    /// can be set, so don't change a build while it is in a hash set or the key of a dictionary, or
    /// it won't be found again.
    /// </summary>
    public override int GetHashCode() => HashCode.Combine(Guid, Version, Platform);

    public override string ToString() => $"ModPackage FileMeta {Guid} {Version} {Platform}";
}

/// <summary>Refers to a version of a package, or of an item in it.</summary>
[ProtoContract]
public sealed class SharedContent : WireRecord
{
    [ProtoMember(1)] public string Guid { get; set; } = "";
    [ProtoMember(2)] public int Version { get; set; }
}

[ProtoContract]
public sealed class SharedLocalizedName : WireRecord
{
    [ProtoMember(1)] public string DefaultName { get; set; } = "";
    [ProtoMember(2)] public List<SharedItemLocalizedName> Items { get; } = [];

    /// <summary>
    /// Takes the first item whose language matches exactly, and the default name if there is none:
    /// with items for "DE" only, "de" and "FR" both give the default. An empty translation counts
    /// as a match and is returned as it is.
    /// </summary>
    public string GetDisplayName(string lang) => Items.Find(item => item.Lang == lang)?.LocalizedName ?? DefaultName;
}

[ProtoContract]
public sealed class SharedItemLocalizedName : WireRecord
{
    [ProtoMember(1)] public string Lang { get; set; } = "";
    [ProtoMember(2)] public string LocalizedName { get; set; } = "";
}

/// <summary>A package in a list, in the language of the client.</summary>
[ProtoContract]
public sealed class ModPackageQueryInfo : WireRecord
{
    [ProtoMember(1)] public string DisplayName { get; set; } = "";
    [ProtoMember(2)] public string Description { get; set; } = "";
    [ProtoMember(3)] public string Author { get; set; } = "";
    [ProtoMember(4)] public ModPackageFileMeta? FileMeta { get; set; }
    [ProtoMember(5)] public List<string> ImgUrls { get; } = [];
    /// <summary>
    /// An int, so it ends at 2147483647, just below 2 GiB.
    /// </summary>
    [ProtoMember(6)] public int FileSize { get; set; }
    [ProtoMember(7)] public List<SharedContent> Dependencies { get; } = [];
}

/// <summary>A package as its author offers it.</summary>
[ProtoContract]
public sealed class SharedModPackageInfoConfig : WireRecord
{
    [ProtoMember(1)] public string ModPackageFileName { get; set; } = "";
    [ProtoMember(2)] public SharedLocalizedName? DisplayName { get; set; }
    [ProtoMember(3)] public SharedLocalizedName? Description { get; set; }
    [ProtoMember(4)] public string Author { get; set; } = "";
    [ProtoMember(5)] public ModPackageFileMeta? FileMeta { get; set; }
    [ProtoMember(6)] public List<string> ImgUrls { get; } = [];
    [ProtoMember(7)] public string OwnerEmail { get; set; } = "";
    /// <summary>A file time: steps of 100 ns since 1601.</summary>
    [ProtoMember(8)] public long CreatedTime { get; set; }
    /// <summary>
    /// Here the GUIDs are those of other packages, while those in Contents belong to items within
    /// this package.
    /// </summary>
    [ProtoMember(9)] public List<SharedContent> Dependencies { get; } = [];
    [ProtoMember(10)] public List<SharedContent> Contents { get; } = [];
    /// <summary>
    /// Don't cast from EUShipClientVersion: there All is 0 and Common is 1, here All is 1 and
    /// Common is 2, as 0 means unspecified. The same shift by one separates RenderPipline from
    /// EUShipRenderPipline.
    /// </summary>
    [ProtoMember(11)] public ClientVersion ClientVersion { get; set; }
    [ProtoMember(12)] public RenderPipline RenderPipline { get; set; }
    [ProtoMember(13)] public bool IsHidden { get; set; }
    [ProtoMember(14)] public EngineVersion EngineVersion { get; set; }
}

/// <summary>
/// Keeps a torrent together with the build that it delivers. Both are null until set.
/// </summary>
[ProtoContract]
public sealed class ModPackageTorrentFile : WireRecord
{
    [ProtoMember(1)] public byte[]? Torrent { get; set; }
    [ProtoMember(2)] public ModPackageFileMeta? ModPackageMeta { get; set; }
}
