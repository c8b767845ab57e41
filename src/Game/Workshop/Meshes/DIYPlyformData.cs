using Network.Client;

namespace Vantrel.Core.Data;

/// <summary>A polygon body that the player models: as a visible shape, as armour, or as an internal module.</summary>
[StoredName("Vantrel.Core.Data.DIYPlyformData")]
public sealed class DIYPlyformData : DIYBaseData
{
    /// <summary>The materials among which the player chooses.</summary>
    public List<AssetProp> materialPresets = [];

    public static string MaterialABExtension => "mat";

    public static string GetLoadBundleName(AssetProp preset) => preset.assetGUID ?? "";

    public override DIYDataEnum GetDataType() => DIYDataEnum.Item;

    public override bool GetIsModuleReady() => true;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() => new DIYUserCustomizePlyformProperty(materialPresets.Count);

    public override bool ShouldRegisterRenderer(DIYUserDefined.Rule rule) =>
        !rule.GetCustomProperties(out DIYUserCustomizePlyformProperty? property) || IsVisible(property.meshType.GetValue());

    /// <summary>Serializes a mesh for designs.</summary>
    public byte[] SaveMesh(PolyMesh mesh) => Write(mesh);

    /// <summary>True if the mesh is small enough for a design.</summary>
    public static bool IsSerializable(PolyMesh mesh)
    {
        try
        {
            Wire.Read<PlyformData>(Write(mesh));
            return true;
        }
        catch (BadDataException)
        {
            return false;
        }
    }

    private static byte[] Write(PolyMesh mesh)
    {
        var data = new PlyformData();
        data.Vertices.AddRange(mesh.Positions.Select(static position => new Network.Battle.Vector3(position.X, position.Y, position.Z)));
        data.Faces.AddRange(mesh.Faces.Select(static face => new Face { Indexes = face.Indexes, SmoothingGroup = face.SmoothingGroup }));
        return Wire.Write(data);
    }

    public override Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents) =>
        AsyncApplyMesh((DIYPlyformReference)binding.reference!, binding, isBindComponents);

    /// <summary>Applies the rule's values to the part.</summary>
    public async Task AsyncApplyMesh(DIYPlyformReference reference, DIYRuntimeBindingData binding, bool isBindComponents)
    {
        reference.plyformMesh!.Object.Layer = SceneLayers.VehicleRig;
        if (!binding.rule.GetCustomProperties(out DIYUserCustomizePlyformProperty? property))
            property = (DIYUserCustomizePlyformProperty)CreateDefaultProperty();
        if (!reference.plyformMesh.IsModelled && binding.rule.TryGetCustomBuffer(out byte[]? buffer))
            reference.RebuildMesh(buffer, property.uvScale.GetValue());
        else
            reference.SetUvScale(property.uvScale.GetValue());

        EMeshType type = property.meshType.GetValue();
        reference.RefreshVisual(IsVisible(type) || !isBindComponents);
        bool isPlate = type is EMeshType.HitBox or EMeshType.VisualHitBox && property.isHitBoxEnabled.isEnabled;
        reference.RefreshHitBox(isPlate, isBindComponents);
        if (isPlate)
            reference.RefreshHitBoxValues(property, isBindComponents);

        bool isModule = type is EMeshType.InternalModule or EMeshType.VisualInternalModule && property.isInternalModuleEnabled.isEnabled;
        reference.RefreshInternalModule(isModule, isBindComponents);
        if (isModule)
            reference.RefreshInternalModuleValues(property, isBindComponents);

        reference.RefreshCollider(property.isColliderEnabled.isEnabled);
        await reference.AsyncRefreshMaterial(this, property);
        if (!isBindComponents && reference.Exists())
            binding.FitEditBox(reference.plyformMesh.Mesh);
    }

    private static bool IsVisible(EMeshType type) => type is EMeshType.Visual or EMeshType.VisualHitBox or EMeshType.VisualInternalModule;
}
