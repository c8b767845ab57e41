using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerCrossPlatformGameImplSharedLibs.Message;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Text;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl;

/// <summary>The map and vehicles of a room, from this game or downloaded from the lobby.</summary>
internal sealed class RoomContent
{
    /// <summary>Maximum total size of all designs in memory, in bytes: a hundred times a large design.</summary>
    private const long MaxDesignMemory = 256 << 20;

    private readonly Action<int> _onProgress;
    private readonly CancellationToken _token;
    private readonly int _chunkCount;
    private int _chunksFetched;
    private long _memoryLeft = MaxDesignMemory;

    private RoomContent(OneRoom room, Action<int> onProgress, CancellationToken token)
    {
        (_onProgress, _token) = (onProgress, token);
        _chunkCount = (room.OptUserDefinedData?.UserDefineLists ?? []).Append(room.OptUserDefinedData?.MapUserDefined).Sum(static blob => blob?.HashLists?.Length ?? 0);
    }

    public List<VehicleInfo> Vehicles { get; } = [];
    public MapData? Map { get; private set; }

    /// <summary>Content that is missing, or installed in another version.</summary>
    public List<BridgeSharedContent> Mismatches { get; } = [];

    /// <summary>Text that tells the player why the room's content cannot be used.</summary>
    public string? Refusal { get; private set; }

    /// <summary>
    /// Finds or downloads the content of a room. Throws <see cref="BadDataException"/> if the room is invalid, or its designs cannot be
    /// downloaded.
    /// </summary>
    /// <param name="room">The lobby's description of the room.</param>
    /// <param name="onProgress">Called with the downloaded part of the designs in percent.</param>
    /// <param name="token">Cancels the download.</param>
    public static async Task<RoomContent> LoadAsync(OneRoom room, Action<int> onProgress, CancellationToken token)
    {
        var content = new RoomContent(room, onProgress, token);
        await content.AddVehicles(room);
        if (content.Refusal is null)
            await content.AddMap(room);
        return content;
    }

    private async Task AddVehicles(OneRoom room)
    {
        var designs = new Dictionary<string, ImportUserDefineCallback>();
        foreach (BinaryData blob in room.OptUserDefinedData?.UserDefineLists ?? [])
        {
            DIYUserDefined design = await Fetch(blob, static (RoomUserDefined record) => record.ToQuelt());
            _memoryLeft -= design.rules.Sum(static rule => rule.TryGetCustomBuffer(out byte[]? mesh) ? mesh.LongLength : 0);
            ImportUserDefineCallback check = AccountManager.Instance.CheckUserDefine(design);
            design.definedName = Clean(design.definedName);
            if (!designs.TryAdd(design.GetLoadGuid(), check))
                throw new BadDataException($"two designs have the GUID {design.GetLoadGuid()}");
        }

        foreach (VehicleMiscInfo entry in room.VehicleInfos.DistinctBy(static entry => entry.Guid))
        {
            if (!entry.IsDiy)
                AddInstalled(entry);
            else if (designs.TryGetValue(entry.Guid, out ImportUserDefineCallback check))
                AddDesigned(check);
            else
                throw new BadDataException($"Failed to find vehicle with guid: {entry.Guid}");
        }
    }

    private void AddInstalled(VehicleMiscInfo entry)
    {
        if (entry.FindInstalled() is { } vehicle)
            Vehicles.Add(vehicle);
        else
            AddMismatch(entry.Guid, entry.Version, entry.DefaultDisplayName, VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.Guid, checkKey: true));
    }

    private void AddDesigned(ImportUserDefineCallback check)
    {
        if (check.UserDefined is { } usable)
            Vehicles.Add(VehicleInfoManager.CreateDIYVehicleInfoFromDefine(usable));
        else if (check.MismatchContents is { } missing)
            Mismatches.AddRange(missing);
        else
            Refusal ??= check.ErrorReason;
    }

    private async Task AddMap(OneRoom room)
    {
        MapMiscInfo entry = room.MapInfo ?? throw new BadDataException("it has no map");
        if (!entry.IsDiy)
        {
            Map = entry.FindInstalled();
            if (Map is null)
                AddMismatch(entry.Guid, entry.Version, entry.DefaultDisplayName, MapDataManager.Instance.GetMapDataByGuid(entry.Guid));
            return;
        }

        DIYMapUserDefined design = await Fetch(room.OptUserDefinedData?.MapUserDefined ?? throw new BadDataException("its map does not come with it"), static (RoomMapUserDefined record) => record.ToQuelt());
        ImportMapUserDefineCallback check = AccountManager.Instance.CheckMapUserDefine(isCheckItems: true, design);
        design.definedName = Clean(design.definedName);
        if (check.MapUserDefined is { } usable)
            Map = new DIYMapData { mapName = usable.definedName, userDefined = usable };
        else if (check.MismatchContents is { } missing)
            Mismatches.AddRange(missing);
        else
            Refusal = check.ErrorReason;
    }

    /// <summary>Censors a design's name. The lobby does so for names in its list, but not inside designs.</summary>
    private static string Clean(string name) => IService<CensorService>.Instance.CensorWord(MessageBounds.ClampName(name, MessageBounds.DISPLAY_NAME));

    /// <param name="here">The installed content, in another version; null if there is none.</param>
    private void AddMismatch(string guid, uint version, string name, IHandleLoadedBundleInfo? here)
    {
        // The game's own content is in no package of the workshop, so the player cannot download the host's version.
        if (here is not null && (here.GetLoadedBundleInfo() is not { name.Length: > 0 } package || AssetBundleManager.BuiltInBundles.Contains(package.guid)))
            Refusal = LocalizationManager.Get("HostHasOtherGame");
        else
            Mismatches.Add(new BridgeSharedContent { Guid = guid, Version = (int)version, Comment = name });
    }

    private async Task<TDesign> Fetch<T, TDesign>(BinaryData blob, Func<T, TDesign> convert) where T : WireRecord, new()
    {
        ChunkBinary? transfer = await ChunkBinaryMessageManager.Instance.AddChunkBinary([.. blob.HashLists ?? []], () => _onProgress(++_chunksFetched * 100 / _chunkCount), _token);
        byte[] packed = transfer?.CompletedBuffer ?? throw new BadDataException("a part of it did not come");
        return await Work.Run(() =>
        {
            byte[] record = GZipUtil.Decompress(packed, (int)Math.Min(Wire.MaxRecordLength, _memoryLeft));
            _memoryLeft -= record.Length;
            return convert(Wire.ReadKnownFields<T>(record, ref _memoryLeft));
        });
    }
}
