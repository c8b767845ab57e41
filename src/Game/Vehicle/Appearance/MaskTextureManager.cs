namespace Vantrel.Core;

/// <summary>The pictures that say where a vehicle's paint has worn off.</summary>
public sealed class MaskTextureManager : IManager<MaskTextureManager>
{
    private readonly List<MaskTexture> _maskTextures = [];

    public void AddMask(MaskTexture mask) => _maskTextures.Add(mask);

    public List<MaskTexture> GetMaskTextureList() => _maskTextures;

    public MaskTexture? GetMaskTextureByGUID(string guid) => _maskTextures.Find(mask => mask.guid == guid);

    protected override void OnCreated()
    {
        base.OnCreated();
        _maskTextures.AddRange(GameRoot.GlobalCoreConfig.builtInMaskTextureConfig.GetMaskTextureList());
    }
}
