namespace Vantrel.Core;

public sealed class MaskTextureDescription : DynamicResourceDescription
{
    public string guid = "";
}

/// <summary>Manages the textures that define where a vehicle's paint has worn off.</summary>
public sealed class MaskTextureManager : IManager<MaskTextureManager>
{
    private readonly List<MaskTexture> _maskTextures = [];
    private readonly Dictionary<string, DynamicResourceProxy<MaskTexture, MaskTextureDescription>> _fileProxies = [];

    public void AddMask(MaskTexture mask) => _maskTextures.Add(mask);

    /// <summary>Registers an image file of the player. Of two with the same name, the first one counts.</summary>
    public void AddFileMask(MaskTexture stub, FileInfo file)
    {
        if (GetMaskTextureByGUID(stub.guid) is not null)
            return;

        AddMask(stub);
        _fileProxies.Add(stub.guid, new(new FileMaskTextureSource(stub, file), new MaskTextureDescription { guid = stub.guid }));
    }

    public List<MaskTexture> GetMaskTextureList() => _maskTextures;

    public MaskTexture? GetMaskTextureByGUID(string guid) => _maskTextures.Find(mask => mask.guid == guid);

    /// <summary>Returns the texture of a mask; null if it is not available.</summary>
    public async Task<Texture?> AsyncLoadMaskTexture(string guid) =>
        (_fileProxies.TryGetValue(guid, out DynamicResourceProxy<MaskTexture, MaskTextureDescription>? file) ? await file.AsyncLoadAsset() : GetMaskTextureByGUID(guid))?.maskTexture;

    /// <summary>Releases all masks from files when a map is unloaded. The files are read again when needed.</summary>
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
