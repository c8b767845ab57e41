/*
 * Turns a vehicle's catalogue entry into a proto record, and the record into a stub. CanCache does
 * more than answer: if the vehicle has only an embedded picture, it saves that as a PNG file.
 * Encode then merely writes the reference to this file, so CanCache must have returned true before
 * a vehicle is serialized. Decode mirrors Encode field by field; a new field needs a place in
 * both, and a higher CodecVersion.
 */
using Network.Client;

namespace Vantrel.Core.AssetSystem;

/// <summary>Caches a vehicle's entry in the catalogue, without an embedded thumbnail.</summary>
public sealed class VehicleInfoProtoCacheCodec : CacheCodec<VehicleInfo>
{
    /// <summary>
    /// CodecVersion goes into the cache key through Version, so raising it stops older entries from
    /// matching. DtoVersion is written into the record itself.
    /// </summary>
    public const int CodecVersion = 3, DtoVersion = 1;

    /// <summary>Suffix that a stub adds to its load GUID, to refer to the extracted thumbnail.</summary>
    public const string ExtractedSuffix = "_thumb";

    public override int Version => CodecVersion;
    public override string FileExtension => ".pb";

    protected override string Label => "VehicleInfo proto";

    /// <summary>Saves the vehicle's thumbnail as a file. Overwrites an existing one, which may belong to an older version of the vehicle.</summary>
    /// <returns>The reference for the stub; null if there is no thumbnail, or it cannot be saved.</returns>
    public static string? ExtractEmbeddedThumbnail(VehicleInfo vehicle)
    {
        // A headless game does not read pictures, so it has none to save.
        if (vehicle.thumbnail is not { Levels.Length: > 0 } picture)
            return null;

        try
        {
            // The path is null if the GUID is not a plain file name. Throwing here leads to the
            // handler below, so this failure is logged and answered with null like the others.
            string path = ExtractedThumbnailPaths.GetPathForLoadGuid(vehicle.GetLoadGUID()) ?? throw new BadDataException($"'{vehicle.GetLoadGUID()}' cannot be the name of a file");
            Directory.CreateDirectory(ExtractedThumbnailPaths.Root);
            // The conversion runs before the file is opened, so a picture that cannot be converted
            // leaves an existing file as it was.
            File.WriteAllBytes(path, ImageFile.ToPng(picture) ?? throw new BadDataException("it is packed for the graphics card"));
            // For the GUID "abc" the file is abc_thumb.png and the reference "abc_thumb". Encode
            // builds the same reference on its own, so the suffix and the file's name must change
            // together.
            return vehicle.GetLoadGUID() + ExtractedSuffix;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            // The null makes CanCache refuse the vehicle, so no stub is stored that points to a
            // missing picture.
            ResourceLog.Error($"Embedded thumbnail extract failed for {vehicle.GetVehicleName()}: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// The order matters: derived classes are refused before any file is written, and vehicles with
    /// a streaming thumbnail, or with no picture, pass without one. Only the rest must be extracted
    /// first. A thumbnail that exists but has no levels gives null there, so such a vehicle is not
    /// cached unless it has a streaming thumbnail.
    /// </summary>
    public override bool CanCache(VehicleInfo asset) => base.CanCache(asset) && (!HasOnlyEmbeddedPicture(asset) || ExtractEmbeddedThumbnail(asset) is not null);

    protected override byte[] Encode(VehicleInfo asset)
    {
        // A vehicle without package information is stored with an empty one, so the fields below
        // can be read without null checks.
        LoadedBundleInfo package = asset.GetLoadedBundleInfo() ?? new LoadedBundleInfo();
        // Only repeats the reference that ExtractEmbeddedThumbnail returned to CanCache; nothing
        // is saved here. A vehicle with a streaming thumbnail keeps its own reference.
        AssetProp picture = HasOnlyEmbeddedPicture(asset) ? new AssetProp { assetGUID = asset.GetLoadGUID() + ExtractedSuffix } : asset.streamingThumnail;
        (LocalizedName description, VehicleInfo.ModelStats stats) = (asset.localizedDescription, asset.modelStats);
        // Enums are stored as numbers, so renumbering their members changes what existing entries
        // mean. IsPremium is the opposite of isUnlock, and Decode inverts it again. IsModuleReady
        // stores the answer of IsSupportModuleMode, not a field, and the stub gets that answer in
        // isModuleReady.
        var record = new VehicleInfoCacheData
        {
            DtoVersion = DtoVersion,
            BundleName = package.name,
            BundleGuid = package.guid,
            BundleVersion = package.version,
            BundleAuthor = package.author,
            LocalizedDescription = new() { IsLocalizeTable = description.isLocalizeTable, DefaultName = description.defaultName, LocalizeTableKey = description.localizeTableKey },
            ModelStats = new() { IsCollected = stats.isCollected, TriangleCount = stats.triangleCount, MeshSizeKb = stats.meshSizeKB, TextureSizeKb = stats.textureSizeKB },
            StreamingThumbnailGuid = picture.assetGUID,
            StreamingThumbnailExtra = picture.extra,
            IsModuleReady = asset.IsSupportModuleMode(),
            DefaultName = asset.defaultName,
            SafeName = asset.safeName,
            Rank = asset.rank,
            IsArtillery = asset.isArtillery,
            IsAa = asset.isAA,
            IsPremium = !asset.isUnlock,
            IsBotDirveable = asset.isBotDirveable,
            VehicleProduceYear = asset.vehicleProduceYear,
            NationType = (int)asset.nationType,
            IsOversea = asset.isOversea,
            ExtraRepairCost = asset.extraRepairCost,
            VehicleName = asset.vehicleName,
            VehicleType = (int)asset.type,
            AssetGuid = asset.assetGuid,
            InternalIdentifier = asset.internalIdentifier,
            VehicleInfoVersion = asset.vehicleInfoVersion,
            LodType = (int)asset.lodType,
            VersionNote = asset.version,
            PreferSpawnPoint = (int)asset.preferSpawnPoint,
            ForbidCustomize = asset.forbidCustomize,
            IsSpCostOverride = asset.isSPCostOverride,
            SpCostCoefficient = asset.spCostCoefficient
        };
        record.LocalizedNames.AddRange(asset.localizedNames.Select(ToRecord));
        record.LocalizedDescription.Items.AddRange(description.items.Select(ToRecord));
        return Wire.Write(record);
    }

    protected override VehicleInfo Decode(byte[] content)
    {
        var record = Wire.Read<VehicleInfoCacheData>(content);
        // An entry may lack this part or the statistics; empty ones then stand in, so that
        // decoding goes on with their defaults.
        VehicleInfoCacheLocalizedName description = record.LocalizedDescription ?? new();
        VehicleInfoCacheModelStats stats = record.ModelStats ?? new();
        var vehicle = new VehicleInfo
        {
            localizedNames = record.LocalizedNames.ConvertAll(FromRecord),
            localizedDescription = new(description.DefaultName)
            {
                isLocalizeTable = description.IsLocalizeTable,
                localizeTableKey = description.LocalizeTableKey,
                items = description.Items.ConvertAll(FromRecord)
            },
            modelStats = new() { isCollected = stats.IsCollected, triangleCount = stats.TriangleCount, meshSizeKB = stats.MeshSizeKb, textureSizeKB = stats.TextureSizeKb },
            streamingThumnail = new AssetProp { assetGUID = record.StreamingThumbnailGuid, extra = record.StreamingThumbnailExtra },
            isModuleReady = record.IsModuleReady,
            defaultName = record.DefaultName,
            safeName = record.SafeName,
            rank = record.Rank,
            isArtillery = record.IsArtillery,
            isAA = record.IsAa,
            isUnlock = !record.IsPremium,
            isBotDirveable = record.IsBotDirveable,
            vehicleProduceYear = record.VehicleProduceYear,
            nationType = (NationType)record.NationType,
            isOversea = record.IsOversea,
            extraRepairCost = record.ExtraRepairCost,
            vehicleName = record.VehicleName,
            type = (VehicleInfo.Type)record.VehicleType,
            assetGuid = record.AssetGuid,
            internalIdentifier = record.InternalIdentifier,
            vehicleInfoVersion = record.VehicleInfoVersion,
            lodType = (VehicleInfo.ELodType)record.LodType,
            version = record.VersionNote,
            preferSpawnPoint = (ESpawnPointType)record.PreferSpawnPoint,
            forbidCustomize = record.ForbidCustomize,
            isSPCostOverride = record.IsSpCostOverride,
            spCostCoefficient = record.SpCostCoefficient
        };
        // Asked of the stub only after its fields are filled, since the vehicle itself computes
        // the GUID.
        vehicle.Name = vehicle.GetLoadGUID();
        // Set in each case: a vehicle that had no package information comes back with an empty one
        // instead of none.
        vehicle.SetLoadedBundleInfo(new LoadedBundleInfo { name = record.BundleName, guid = record.BundleGuid, version = record.BundleVersion, author = record.BundleAuthor });
        return vehicle;
    }

    /// <summary>
    /// A streaming thumbnail takes precedence over an embedded one. CanCache and Encode must use
    /// this same test, or Encode could refer to a file that was never written.
    /// </summary>
    private static bool HasOnlyEmbeddedPicture(VehicleInfo vehicle) => vehicle.thumbnail is not null && vehicle.streamingThumnail.assetGUID.Length == 0;

    /// <summary>
    /// The language is stored as its number and cast back in FromRecord, so the values of Lang
    /// belong to the stored format.
    /// </summary>
    private static VehicleInfoCacheItemLocalizedName ToRecord(ItemLocalizedName item) => new() { Lang = (int)item.lang, LocalizedName = item.localizedName };

    private static ItemLocalizedName FromRecord(VehicleInfoCacheItemLocalizedName item) => new() { lang = (ItemLocalizedName.Lang)item.Lang, localizedName = item.LocalizedName };
}
