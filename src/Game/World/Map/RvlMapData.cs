using System.Security.Cryptography;

namespace Vantrel.Core;

/// <summary>A map that is nothing but a scene in a file "*.rfl". It is known by what the file holds, whatever that is called.</summary>
public sealed class RvlMapData : MapData
{
    private readonly string _hash;

    /// <exception cref="IOException">The file cannot be read.</exception>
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
