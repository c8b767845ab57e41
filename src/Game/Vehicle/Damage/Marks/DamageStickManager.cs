namespace Vantrel.Core.AssetSystem;

/// <summary>Creates the decals of hits on a vehicle.</summary>
public sealed class DamageStickManager : IManager<DamageStickManager>
{
    private const float MetresPerSize = 0.1f;

    /// <summary>Distance of a mark from its plate in metres, which avoids z-fighting.</summary>
    private const float Lift = 0.02f;

    /// <summary>Render queue, the same as for track marks: before the water, which would not hide the marks otherwise.</summary>
    private const int DrawQueue = 2510;

    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap"), BaseColor = ShaderProperty.Id("_BaseColor"), Smoothness = ShaderProperty.Id("_Smoothness");

    private readonly Mesh _square = MakeSquare();

    // A separate random generator, since the look of a mark must not influence the battle.
    private readonly Rand _random = new(1);
    private readonly Dictionary<Texture, Material> _materials = [];

    private static BuiltInDamageStickConfig Pictures => GameRoot.GlobalCoreConfig.builtInDamageStickConfig;

    /// <summary>Creates the mark of a hole.</summary>
    /// <param name="normal">Away from the plate.</param>
    public SceneObject ApplyStick(Vector3 position, Vector3 normal, Transform parent, float size) =>
        Make(Pictures.commonDamageSticks, position, normal, parent, size);

    /// <summary>Creates the mark of a scratch.</summary>
    /// <param name="normal">Away from the plate.</param>
    public SceneObject ApplyRicochetStick(Vector3 position, Vector3 normal, Transform parent, float size) =>
        Make(Pictures.ricochetDamageSticks, position, normal, parent, size);

    /// <summary>Creates the mark of a dent.</summary>
    /// <param name="normal">Away from the plate.</param>
    public SceneObject ApplyNotPenetrateStick(Vector3 position, Vector3 normal, Transform parent, float size) =>
        Make(Pictures.notPenetrateSticks, position, normal, parent, size);

    /// <summary>Places a new or a reused mark.</summary>
    internal static void Place(Transform mark, Vector3 position, Vector3 normal, Transform parent, float size)
    {
        mark.SetParent(null);
        mark.LocalScale = new Vector3(size * MetresPerSize);
        mark.SetPose(position + normal * Lift, Turn.Look(normal));
        mark.SetParent(parent);
    }

    private static Mesh MakeSquare()
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(0.5f, -0.5f, 0), -Vector3.UnitX, Vector3.UnitY);
        return builder.Build();
    }

    private SceneObject Make(Texture[] pictures, Vector3 position, Vector3 normal, Transform parent, float size)
    {
        SceneObject mark = Scene.Create("sprite");
        Place(mark.Transform, position, normal, parent, size);
        mark.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = _square;
            renderer.Material = MaterialOf(_random.Pick(pictures));
            renderer.Shadows = ShadowMode.Off;
        });
        return mark;
    }

    private Material MaterialOf(Texture picture)
    {
        if (!_materials.TryGetValue(picture, out Material? material))
        {
            _materials.Add(picture, material = new Material(Shaders.Get("transparent")) { Name = picture.Name, Queue = DrawQueue });
            material.Set(BaseMap, picture);
            material.Set(BaseColor, Color.White);
            material.Set(Smoothness, 0);
        }

        return material;
    }
}
