using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>Shows a picture in the scene: a mark on a wall, a marker over a place.</summary>
public sealed class SpriteRenderer : SceneComponent, IInstanceSource
{
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap");

    // Sprites with one picture are drawn together.
    private static readonly ConditionalWeakTable<Texture, Material> Materials = [];

    private RenderItem? _item;
    private RenderWorld? _world;

    [Stored] public Texture? Picture { get; set { field = value; Rebuild(); } }

    /// <summary>In place of the usual one for its picture.</summary>
    [Stored] public Material? Material { get; set { field = value; Rebuild(); } }
    public Color Tint = Color.White;

    /// <summary>In metres, or as a share of the picture's height if its <see cref="HasScreenSize"/>.</summary>
    public Vector2 Size = Vector2.One;

    /// <summary>Turns to the viewer; otherwise it is seen from the side of the node's Z axis.</summary>
    public bool FacesViewer;

    /// <summary>Is equally large at any distance. It faces the viewer then.</summary>
    public bool HasScreenSize;

    // One of constant size is never too small to be seen, however far away it is.
    Bounds IInstanceSource.InstanceBounds => Bounds.FromCenter(Transform.Position, new Vector3(HasScreenSize ? 10_000 : Size.Length() * Transform.Scale.X));

    int IInstanceSource.PrepareInstances() => 1;

    void IInstanceSource.Write(Span<InstanceRecord> records, in InstanceLook look)
    {
        Vector3 place = Transform.Position;
        Vector2 size = HasScreenSize ? Size : Size * Transform.Scale.X;
        Vector3 right = FacesViewer || HasScreenSize ? Vector3.Zero : -Transform.Right, up = Transform.Up;
        records[0] = new InstanceRecord
        {
            Row0 = new Vector4(right * size.X, place.X),
            Row1 = new Vector4(up * size.Y, place.Y),
            Row2 = new Vector4(size.X, size.Y, HasScreenSize ? 1 : 0, place.Z),
            Look = look with { Tint = EffectPacking.Pack((Vector4)Tint) }
        };
    }

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<RenderPipeline>().World;
        Rebuild();
    }

    protected override void OnDisabled()
    {
        RemoveItem();
        _world = null;
    }

    private static Material MaterialOf(Texture picture) => Materials.GetValue(picture, static picture =>
    {
        var material = new Material(Shaders.Get("sprite")) { Name = picture.Name };
        material.Set(BaseMap, picture);
        return material;
    });

    private void Rebuild()
    {
        if (_world is not { IsDrawn: true })
            return;

        RemoveItem();
        if ((Material ?? (Picture is null ? null : MaterialOf(Picture))) is not { } material)
            return;

        _item = new RenderItem(EffectPacking.Square, material) { Source = this, Layer = Object.Layer, Shadows = ShadowMode.Off };
        _world.Add(_item);
    }

    private void RemoveItem()
    {
        if (_item is not null)
            _world!.Remove(_item);
        _item = null;
    }
}
