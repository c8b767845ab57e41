namespace Vantrel.Core.AssetSystem;

/// <summary>Transparent materials of the armour view: one colour for each type of armour.</summary>
public sealed class HitBoxMaterialManager : IManager<HitBoxMaterialManager>
{
    public static readonly Color SimpleColor = new(0.4f, 0.5f, 0.65f, 0.3f);
    public static readonly Color IntermittentColor = new(0.4f, 0.7f, 0.65f, 0.3f);
    public static readonly Color ReactArmorColor = new(0.8f, 0.2f, 0.2f, 0.3f);

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    private readonly Dictionary<HitBox.EHitBoxType, Material> _materials = [];

    /// <summary>The material for a type of armour. Null for tracks, which keep their own material, and if it cannot be loaded.</summary>
    public async Task<Material?> GetMaterialAsync(HitBox.EHitBoxType type)
    {
        if (ColorOf(type) is not { } color)
            return null;
        if (_materials.TryGetValue(type, out Material? known))
            return known;
        if (await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>("replayhitbox.mat") is not { } pattern)
            return null;

        // Another plate of this type may have requested the material at the same time, and created it already.
        if (!_materials.TryGetValue(type, out known))
        {
            known = new Material(pattern) { Name = "HitBox" };
            known.Set(BaseColor, color);
            _materials.Add(type, known);
        }

        return known;
    }

    /// <summary>Drops the materials. The next plate gets new ones.</summary>
    public void Clear() => _materials.Clear();

    private static Color? ColorOf(HitBox.EHitBoxType type) => type switch
    {
        HitBox.EHitBoxType.Simple => SimpleColor,
        HitBox.EHitBoxType.IntermittentArmor => IntermittentColor,
        HitBox.EHitBoxType.ReactiveArmor => ReactArmorColor,
        _ => null
    };
}
