using System.Security.Cryptography;

namespace Vantrel.Core;

/// <summary>A map that consists only of a scene in a file "*.rfl". Identified by the file's content, whatever its name.</summary>
public sealed class RvlMapData : MapData
{
    private readonly string _hash;

    /// <exception cref="IOException">The file cannot be read.</exception>
    /// <exception cref="UnauthorizedAccessException">The player may not read the file.</exception>
    public RvlMapData(FileInfo file)
    {
        rvlFileInfo = file;
        Name = file.Name;
        using FileStream content = file.OpenRead();
        _hash = BitConverter.ToString(MD5.HashData(content));
    }

    public FileInfo rvlFileInfo { get; }

    public override string GetMapName() => rvlFileInfo.Name;
    public override string GetDisplayName() => Path.GetFileNameWithoutExtension(rvlFileInfo.Name);
    public override List<Mode> GetSupportModes() => [Mode.PlayField, Mode.InfiniteMode, Mode.HostRandom, Mode.Garage];
    public override Season GetMapSeason() => Season.Universal;
    public override string GetUUID() => _hash;
    public override string GetGuid() => _hash;

    public override Task<bool> AsyncLoadScene(LoadMode sceneMode, Action<float>? onProgress = null) => RvlResourceManager.Instance.LoadRflMap(this, sceneMode, onProgress);
    public override Task<SceneObject?> ReadSceneAsync() => RvlResourceManager.ReadSceneAsync(this);
}
