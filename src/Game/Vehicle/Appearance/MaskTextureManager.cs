namespace Vantrel.Core;

public sealed class MaskTextureDescription : DynamicResourceDescription
{
    public string guid = "";
}

/// <summary>The pictures that say where a vehicle's paint has worn off.</summary>
public sealed class MaskTextureManager : IManager<MaskTextureManager>
{
    private readonly List<MaskTexture> _maskTextures = [];
    private readonly Dictionary<string, DynamicResourceProxy<MaskTexture, MaskTextureDescription>> _fileProxies = [];

    public void AddMask(MaskTexture mask) => _maskTextures.Add(mask);

    /// <summary>Notes down a picture of the player's. Of two with one name the first counts.</summary>
    public void AddFileMask(MaskTexture stub, FileInfo file)
    {
        if (GetMaskTextureByGUID(stub.guid) is not null)
            return;

        AddMask(stub);
        _fileProxies.Add(stub.guid, new(new FileMaskTextureSource(stub, file), new MaskTextureDescription { guid = stub.guid }));
    }

    public List<MaskTexture> GetMaskTextureList() => _maskTextures;

    public MaskTexture? GetMaskTextureByGUID(string guid) => _maskTextures.Find(mask => mask.guid == guid);

    /// <summary>Null if there is no such mask, or its file cannot be read.</summary>
    public async Task<Texture?> AsyncLoadMaskTexture(string guid) =>
        (_fileProxies.TryGetValue(guid, out DynamicResourceProxy<MaskTexture, MaskTextureDescription>? file) ? await file.AsyncLoadAsset() : GetMaskTextureByGUID(guid))?.maskTexture;

    /// <summary>The map goes: what the next one needs is read again.</summary>
    public void ReleaseLoadedMasks()
    {
        foreach (DynamicResourceProxy<MaskTexture, MaskTextureDescription> file in _fileProxies.Values)
            file.Release();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _maskTextures.AddRange(GameRoot.GlobalCoreConfig.builtInMaskTextureConfig.GetMaskTextureList());
    }
}
