namespace Vantrel.Core;

// Skins: the player's textures in place of a unit's own paint.
public abstract partial class BaseInitSystem
{
    private const float SkinNoticeMilliseconds = 5000;

    /// <summary>The unit's own textures. All are stored before the first skin changes any, since several slots may share a material.</summary>
    private readonly Dictionary<TextureRef.Ref, Texture?> _ownPaint = [];

    private List<TextureRef>? _foundTextureRefs;

    /// <summary>Counts skin requests, so that an older one that loads more slowly does not overwrite a newer one.</summary>
    private int _skinRequest;

    /// <summary>Folder of the skin with which the unit spawned; empty for its own paint.</summary>
    [NotForLua]
    public string SkinFolder { get; set; } = "";

    /// <summary>The textures that a skin can replace: those named by the model, or else every texture of its paint.</summary>
    [NotForLua]
    public IReadOnlyList<TextureRef> GetSkinSlots() => GetTextureRefs() is { Count: > 0 } named ? named : _foundTextureRefs ??= FindTextureRefs();

    /// <summary>Applies the skin in a folder. For textures that the folder lacks, those of the unit's own paint are used.</summary>
    [NotForLua]
    public async Task ApplyLocalCustomTexture(string folder)
    {
        int request = ++_skinRequest;
        bool isWhole = true;
        TextureRef[] slots = [.. GetSkinSlots().Where(static slot => IOHelper.IsPlainFileName(slot.textureName))];
        foreach (TextureRef.Ref textureRef in slots.SelectMany(static slot => slot.refs))
            _ownPaint.TryAdd(textureRef, MaterialAt(textureRef)?.GetTexture(AssetShaderManager.BaseMapID));

        foreach (TextureRef slot in slots)
        {
            string path = Path.Combine(folder, slot.textureName);
            Texture? picture = await VehicleCustomTextureManager.Instance.GetOrLoadTextureAsync(path);
            if (!this.Exists() || request != _skinRequest)
                return;

            isWhole &= picture is not null || !File.Exists(path);
            foreach (TextureRef.Ref textureRef in slot.refs)
                Paint(textureRef, picture ?? _ownPaint[textureRef]);
        }

        if (!isWhole && IsGarage(InstanceNetType))
            GameDialog.ShowToast(LocalizationManager.Get("FailedToLoadCustomTexture"), SkinNoticeMilliseconds);
    }

    /// <summary>Applies the skin that the player has chosen, or the one that a replay has stored. Other units have none.</summary>
    private void ApplyChosenSkin()
    {
        if (GameDataManager.isSupervisedVersion)
            return;

        if (IsLocalPlayer() || IsOnShow)
            SkinFolder = VehicleCustomTextureManager.GetSelectedLocalCustomTexture(ChoiceKey);
        if (SkinFolder.Length > 0)
            ApplyLocalCustomTexture(SkinFolder).Forget("Putting a skin on a vehicle");
    }

    private static Material? MaterialAt(TextureRef.Ref textureRef) =>
        textureRef.meshRenderer is { IsGone: false } renderer ? renderer.Materials.ElementAtOrDefault(textureRef.materialId) : null;

    private void Paint(TextureRef.Ref textureRef, Texture? picture)
    {
        if (MaterialAt(textureRef) is { } material && material.GetTexture(AssetShaderManager.BaseMapID) != picture)
            OwnMaterial(textureRef.meshRenderer!, material).Set(AssetShaderManager.BaseMapID, picture);
    }

    /// <summary>Copies the material first if other units may share it.</summary>
    private Material OwnMaterial(MeshRenderer renderer, Material material)
    {
        // The materials of a player's design belong to its parts, and painted materials are never shared.
        if (_ownedMaterials.Contains(material) || TryGetGameComponent(out VehicleCamoManager? paint) && paint.IsCamouflaged(material))
            return material;

        var copy = new Material(material);
        _ownedMaterials.Add(copy);
        renderer.Materials = [.. renderer.Materials.Select(known => known == material ? copy : known)];
        return copy;
    }

    private List<TextureRef> FindTextureRefs()
    {
        List<MeshRenderer> renderers = Object.Collect<MeshRenderer>(inactive: true);
        return
        [
            .. renderers.SelectMany(static renderer => renderer.Materials.Select((material, id) => (material, Place: new TextureRef.Ref { meshRenderer = renderer, materialId = id })))
                .Where(static one => one.material is not null && VehicleCamoManager.IsPaint(one.material))
                .GroupBy(static one => one.material.GetTexture(AssetShaderManager.BaseMapID), static one => one.Place)
                .Where(static places => places.Key is not null)
                .Select(static (places, number) => new TextureRef { textureName = number == 0 ? "paint.png" : $"paint-{number + 1}.png", refs = [.. places] })
        ];
    }
}
