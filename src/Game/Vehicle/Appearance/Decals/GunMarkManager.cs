namespace Vantrel.Core;

/// <summary>Knows the designs of the marks that gunners paint on their barrels. Of two with one GUID the first stays.</summary>
public sealed class GunMarkManager : IManager<GunMarkManager>
{
    private readonly Dictionary<string, GunMarkData> _designs = [];

    public void AddExternalGunMark(GunMarkData? data)
    {
        if (data is { guid.Length: > 0 })
            _designs.TryAdd(data.guid, data);
    }

    /// <summary>Null for a design or a variant that there is not.</summary>
    public Texture? GetTexture(string guid, int variantIndex) => _designs.GetValueOrDefault(guid)?.variants.ElementAtOrDefault(variantIndex);

    protected override void OnCreated()
    {
        base.OnCreated();
        GameRoot.GlobalCoreConfig.builtInGunMarkConfig.GetGunMarkDataList().ForEach(AddExternalGunMark);
    }
}
