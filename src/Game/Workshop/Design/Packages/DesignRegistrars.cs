/*
 * Turns design files found in asset packages into vehicles that VehicleInfoManager lists. One
 * registrar takes a JSON record that holds the whole design and checks it before building the
 * vehicle. The other takes a YAML summary, finds the payload and picture beside it, and registers
 * the vehicle from the summary without parsing the payload. Both put the package's info on a
 * vehicle before handing it to the manager, and both remove vehicles by the package's GUID.
 */
using System.IO.Hashing;

namespace Vantrel.Core.AssetSystem;

/// <summary>A design as plain text in a package. It cannot contain binary data of parts.</summary>
public sealed class UserVehiclePackage
{
    public string thumbnailBase64 = "";
    public DIYUserDefined? userDefine;
}

public sealed class UserVehiclePackageRegistrar : JsonFileRegistrar<UserVehiclePackage>
{
    public override string FilePattern => "*.uservehicle";
    public override string DisplayKey => "UserVehiclesRes";

    public override void OnFileRemoved(RegistrarContext context) => VehicleInfoManager.Instance.RemoveDIYVehiclesOf(context.OwnerPackage.Metadata.guid);

    protected override void OnRecordLoaded(RegistrarContext context, UserVehiclePackage record)
    {
        // A record without a design is skipped without being refused.
        if (record.userDefine is not { } design)
            return;

        if (DesignValidator.FindFault(design) is { } fault)
        {
            ResourceLog.Error($"[AssetSystem] The design {context.File.Name} cannot be built: {fault}");
            context.Refuse(this, fault);
            return;
        }

        DIYVehicleInfo vehicle = VehicleInfoManager.CreateDIYVehicleInfoFromDefine(design);
        vehicle.picture = PictureOf(record, context);
        context.ApplyBundleInfoTo(vehicle);
        VehicleInfoManager.Instance.AddPersistentDIYVehicle(vehicle);
    }

    /// <summary>
    /// Damaged Base64 costs the design only its picture. The empty array counts as no picture in
    /// DIYDataPackageManager.ReadThumbnail, which then looks for a file instead.
    /// </summary>
    private static byte[] PictureOf(UserVehiclePackage record, RegistrarContext context)
    {
        try
        {
            return Convert.FromBase64String(record.thumbnailBase64);
        }
        catch (FormatException)
        {
            ResourceLog.Error($"[AssetSystem] The picture of {context.File.Name} is damaged");
            return [];
        }
    }
}

/// <summary>Registers binary designs from the player's packages. Their summaries name the other files.</summary>
public sealed class BinaryDIYVehicleInfoMetaRegistrar : IAssetRegistrar
{
    public string FilePattern => "*.uvbm";
    public string DisplayKey => "UserVehiclesRes";

    public async Task OnFileAddedAsync(RegistrarContext context, CancellationToken token)
    {
        // The origin is tested first, so summaries from other kinds of package are not even read.
        // A null summary has already been refused in ReadSummaryAsync; one that names no payload
        // is skipped silently.
        if (context.OwnerPackage.Raw.OriginKind != PackageOriginKind.UserDirectory || await ReadSummaryAsync(context, token) is not { binaryFileName.Length: > 0 } meta)
            return;

        string folder = Path.GetDirectoryName(context.File.GetReadPath())!;
        if (!IOHelper.IsPlainFileName(meta.binaryFileName) || !File.Exists(Path.Combine(folder, meta.binaryFileName)))
        {
            ResourceLog.Error($"[AssetSystem] Missing binary payload {Path.Combine(folder, meta.binaryFileName)} for {context.File.Name}");
            context.Refuse(this, $"{meta.binaryFileName} is missing");
            return;
        }

        var binary = new FileInfo(Path.Combine(folder, meta.binaryFileName));
        // ExportBinary stores the hash of the payload's bytes in the summary, so a payload changed
        // on its own, or paired with another design's summary, is refused here.
        if (await HashUtil.CalculateFileHashAsync(binary.FullName) != meta.binaryHash)
        {
            ResourceLog.Error($"[AssetSystem] Hash mismatch for {meta.binaryFileName}");
            context.Refuse(this, $"{meta.binaryFileName} is damaged");
            return;
        }

        // The picture is optional: if its name is unusable or the file is absent, the vehicle is
        // registered with null.
        FileInfo? thumbnail = IOHelper.IsPlainFileName(meta.thumbnailFileName) ? new FileInfo(Path.Combine(folder, meta.thumbnailFileName)) : null;
        BinaryDIYVehicleInfo vehicle = VehicleInfoManager.CreateBinaryDIYVehicleInfoFromMeta(binary, thumbnail is { Exists: true } ? thumbnail : null, meta);
        context.ApplyBundleInfoTo(vehicle);
        VehicleInfoManager.Instance.AddPersistentDIYVehicle(vehicle);
    }

    public void OnFileRemoved(RegistrarContext context) => VehicleInfoManager.Instance.RemoveDIYVehiclesOf(context.OwnerPackage.Metadata.guid);

    /// <summary>
    /// Returns null only after logging and refusing, or if the parser itself yields null.
    /// Cancellation is not caught and reaches the caller.
    /// </summary>
    private async Task<BinaryDIYVehicleInfoMeta?> ReadSummaryAsync(RegistrarContext context, CancellationToken token)
    {
        try
        {
            return await context.ReadAsync(static bytes => YamlUtil.DeserializeYaml<BinaryDIYVehicleInfoMeta>(System.Text.Encoding.UTF8.GetString(bytes)), token);
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"[AssetSystem] Failed to parse {context.File.Name}: {e.Message}");
            context.Refuse(this, e.Message);
            return null;
        }
    }
}
