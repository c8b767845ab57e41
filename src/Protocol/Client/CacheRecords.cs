/*
 * Defines what the cache stores about bundles and vehicles, as protobuf contracts without logic.
 * BundleManifestCacheData and VehicleInfoCacheData are the outer records: they are pooled and
 * carry a DtoVersion, while the records nested in them do neither. Stored data is matched by
 * member number, not by name, so a property can be renamed, but changing or reusing a number
 * misreads existing data.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Client;

/// <summary>Dependencies between the bundles of a package, as the cache stores them.</summary>
[ProtoContract]
public sealed class BundleManifestCacheData : PooledRecord
{
    /// <summary>
    /// Reads as 0 if the stored data has no version, which looks the same as a stored 0.
    /// </summary>
    [ProtoMember(1)] public int DtoVersion { get; set; }
    /// <summary>
    /// Has no setter, so the deserialiser adds to this list instead of replacing it. It must be
    /// empty before a reused record is filled.
    /// </summary>
    [ProtoMember(2)] public List<BundleDependencyEntry> Entries { get; } = [];
}

/// <summary>
/// One bundle and the names of those it depends on: Name "a" with Dependencies "b" and "c" means
/// that a needs b and c. Nothing here keeps two entries from having the same name.
/// </summary>
[ProtoContract]
public sealed class BundleDependencyEntry : WireRecord
{
    [ProtoMember(1)] public string Name { get; set; } = "";
    [ProtoMember(2)] public List<string> Dependencies { get; } = [];
}

/// <summary>A vehicle's entry in the catalogue, as the cache stores it.</summary>
[ProtoContract]
public sealed class VehicleInfoCacheData : PooledRecord
{
    [ProtoMember(1)] public int DtoVersion { get; set; }
    [ProtoMember(2)] public string BundleName { get; set; } = "";
    [ProtoMember(3)] public string BundleGuid { get; set; } = "";
    [ProtoMember(4)] public int BundleVersion { get; set; }
    [ProtoMember(5)] public string BundleAuthor { get; set; } = "";
    [ProtoMember(6)] public string DefaultName { get; set; } = "";
    /// <summary>
    /// A bare list of translations, whereas LocalizedDescription wraps such a list together with a
    /// default text and a table key.
    /// </summary>
    [ProtoMember(7)] public List<VehicleInfoCacheItemLocalizedName> LocalizedNames { get; } = [];
    /// <summary>
    /// Null if the vehicle has no description in the stored data, so check it before reading its
    /// items.
    /// </summary>
    [ProtoMember(8)] public VehicleInfoCacheLocalizedName? LocalizedDescription { get; set; }
    [ProtoMember(9)] public string SafeName { get; set; } = "";
    [ProtoMember(10)] public int Rank { get; set; }
    [ProtoMember(11)] public bool IsArtillery { get; set; }
    [ProtoMember(12)] public bool IsAa { get; set; }
    [ProtoMember(13)] public bool IsModuleReady { get; set; }
    /// <summary>
    /// The numbers jump from 13 to 16 here. The gap is harmless to protobuf, and closing it would
    /// shift every later member away from its stored data.
    /// </summary>
    [ProtoMember(16)] public bool IsBotDirveable { get; set; }
    [ProtoMember(17)] public int VehicleProduceYear { get; set; }
    [ProtoMember(18)] public string StreamingThumbnailGuid { get; set; } = "";
    [ProtoMember(19)] public string StreamingThumbnailExtra { get; set; } = "";
    [ProtoMember(20)] public int NationType { get; set; }
    [ProtoMember(21)] public bool IsOversea { get; set; }
    [ProtoMember(22)] public int ExtraRepairCost { get; set; }
    [ProtoMember(23)] public string VehicleName { get; set; } = "";
    [ProtoMember(24)] public int VehicleType { get; set; }
    [ProtoMember(25)] public string AssetGuid { get; set; } = "";
    [ProtoMember(26)] public string InternalIdentifier { get; set; } = "";
    [ProtoMember(27)] public int VehicleInfoVersion { get; set; }
    [ProtoMember(28)] public int LodType { get; set; }
    /// <summary>
    /// Null if no statistics were stored, which differs from a record whose counts are all 0.
    /// </summary>
    [ProtoMember(29)] public VehicleInfoCacheModelStats? ModelStats { get; set; }
    [ProtoMember(30)] public uint VersionNote { get; set; }
    [ProtoMember(31)] public int PreferSpawnPoint { get; set; }
    [ProtoMember(32)] public bool ForbidCustomize { get; set; }
    [ProtoMember(33)] public bool IsSpCostOverride { get; set; }
    /// <summary>
    /// Reads as 0 if absent, so the number alone does not show whether a coefficient was set;
    /// IsSpCostOverride is stored separately.
    /// </summary>
    [ProtoMember(34)] public float SpCostCoefficient { get; set; }
    [ProtoMember(35)] public bool IsPremium { get; set; }
}

/// <summary>
/// Carries two ways to get a text: the translations in Items, or a key into a table, with
/// IsLocalizeTable as the flag between them. All the fields can be filled at once, as nothing here
/// enforces the choice.
/// </summary>
[ProtoContract]
public sealed class VehicleInfoCacheLocalizedName : WireRecord
{
    [ProtoMember(1)] public bool IsLocalizeTable { get; set; }
    [ProtoMember(2)] public string DefaultName { get; set; } = "";
    [ProtoMember(3)] public List<VehicleInfoCacheItemLocalizedName> Items { get; } = [];
    [ProtoMember(4)] public string LocalizeTableKey { get; set; } = "";
}

/// <summary>
/// One translation. The language is a plain number, and a list of these may hold the same language
/// twice, so a lookup has to decide which one counts.
/// </summary>
[ProtoContract]
public sealed class VehicleInfoCacheItemLocalizedName : WireRecord
{
    [ProtoMember(1)] public int Lang { get; set; }
    [ProtoMember(2)] public string LocalizedName { get; set; } = "";
}

[ProtoContract]
public sealed class VehicleInfoCacheModelStats : WireRecord
{
    [ProtoMember(1)] public bool IsCollected { get; set; }
    [ProtoMember(2)] public int TriangleCount { get; set; }
    /// <summary>
    /// In kilobytes and 64 bits wide, like the texture size, so sums over many vehicles do not
    /// overflow.
    /// </summary>
    [ProtoMember(3)] public long MeshSizeKb { get; set; }
    [ProtoMember(4)] public long TextureSizeKb { get; set; }
}
