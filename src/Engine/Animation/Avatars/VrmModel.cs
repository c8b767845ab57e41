namespace Vantrel.Engine;

/// <summary>An encoded image from an avatar file, and the settings of its texture.</summary>
public sealed record VrmTextureInfo(ReadOnlyMemory<byte> ImageData, string DataMimeType, bool IsLinear, TextureFilter Filter, TextureWrap Wrap);

/// <summary>Creates textures from the images of avatar files.</summary>
public interface IVrmTextureDeserializer
{
    Task<Texture> LoadTextureAsync(VrmTextureInfo info);
}

/// <summary>Decodes PNG and JPEG in the background.</summary>
public sealed class PlainTextureDeserializer : IVrmTextureDeserializer
{
    public Task<Texture> LoadTextureAsync(VrmTextureInfo info) => Work.Run(() =>
    {
        Texture picture = ImageFile.Read(info.ImageData.ToArray(), isColor: !info.IsLinear);
        return new Texture(picture.Info with { Wrap = info.Wrap, Filter = info.Filter == TextureFilter.Nearest ? info.Filter : TextureFilter.Linear }, picture.Levels)
        {
            FromBundle = true
        };
    });
}

/// <summary>Material of an avatar. Unlit and MToon materials get the toon shader, all others the lit one.</summary>
/// <param name="Texture">Index into the model's textures, or -1.</param>
/// <param name="Cutoff">Pixels with less alpha are discarded; 0 for an opaque surface.</param>
internal sealed record VrmMaterial(string Name, Color Color, int Texture, float Roughness, float Metal, float Cutoff, bool IsDoubleSided, bool IsToon);

internal sealed record VrmShapeBind(GlbNode Node, int Shape, float Weight);
internal sealed record VrmExpressionInfo(string Name, bool IsBinary, VrmShapeBind[] Binds);
internal sealed record VrmJoint(GlbNode Node, Vector3 Tail, float Stiffness, float Drag, Vector3 Gravity, float Radius);
internal sealed record VrmCollider(GlbNode Node, Vector3 Start, Vector3 End, float Radius);
internal sealed record VrmSpring(VrmJoint[] Joints, VrmCollider[] Colliders, GlbNode? Center);

/// <summary>Contents of an avatar file, whichever version it has. It is read on any thread and built on the scene's.</summary>
public sealed class VrmModel
{
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap"), BaseColor = ShaderProperty.Id("_BaseColor"), Cutoff = ShaderProperty.Id("_Cutoff"),
        Smoothness = ShaderProperty.Id("_Smoothness"), Metallic = ShaderProperty.Id("_Metallic"), Cull = ShaderProperty.Id("_Cull");

    public List<VrmTextureInfo> Textures { get; } = [];

    internal List<GlbNode> Roots { get; } = [];

    /// <summary>Whether the figure looks against Z, as in files of version 1. The game's figures look along Z.</summary>
    internal bool FacesBackwards { get; init; }

    internal GlbNode?[] Bones { get; } = new GlbNode?[Humanoid.BoneCount];
    internal List<VrmMaterial> Materials { get; } = [];
    internal List<VrmExpressionInfo> Expressions { get; } = [];
    internal List<VrmSpring> Springs { get; } = [];
    internal Dictionary<GlbNode, Mesh[]> CoarseMeshes { get; } = [];

    /// <summary>
    /// Builds the figure, inactive, with a <see cref="Humanoid"/>, an <see cref="Animator"/> and a <see cref="VrmInstance"/> on its root.
    /// </summary>
    /// <param name="name">Name of the root.</param>
    /// <param name="textures">One texture for each of <see cref="Textures"/>.</param>
    /// <param name="resources">Receives the meshes and textures, which all copies of the figure share.</param>
    public SceneObject Build(string name, IReadOnlyList<Texture> textures, List<IDisposable> resources)
    {
        SceneObject root = Scene.Create(name);
        root.Active = false;
        Transform model = Scene.Create("Model", root.Transform).Transform;
        model.LocalRotation = Turn.Euler(0, FacesBackwards ? 180 : 0, 0);
        var nodes = new Dictionary<GlbNode, Transform>();
        AddNodes(Roots, model, nodes);

        Material[] materials = [.. Materials.Select(material => Make(material, textures))];
        var plain = new Material(Shaders.Get("lit"));
        foreach ((GlbNode node, Transform transform) in nodes)
        {
            if (node.Mesh is not { } mesh)
                continue;
            SkinnedMeshRenderer renderer = transform.Object.Add<SkinnedMeshRenderer>();
            renderer.Bones = [.. node.Bones.Select(nodes.GetValueOrDefault)];
            renderer.CoarseMeshes = CoarseMeshes.GetValueOrDefault(node, []);
            renderer.Materials = [.. node.Materials.Select(number => (uint)number < materials.Length ? materials[number] : plain)];
            renderer.Mesh = mesh;
            resources.AddRange([mesh, .. renderer.CoarseMeshes]);
        }

        resources.AddRange(textures);
        root.Add<Humanoid>().Bones = [.. Bones.Select(Find)];
        root.Add<Animator>();
        VrmInstance avatar = root.Add<VrmInstance>();
        avatar.Expressions = Expressions.ConvertAll(face => new VrmExpression
        {
            Name = face.Name,
            IsBinary = face.IsBinary,
            Shapes = [.. face.Binds.Select(bind => new ExpressionShape { Renderer = Find(bind.Node)?.Object.Get<SkinnedMeshRenderer>(), Shape = bind.Shape, Weight = bind.Weight })]
        });
        avatar.Springs = Springs.ConvertAll(spring => new SpringChain
        {
            Center = Find(spring.Center),
            Joints = [.. spring.Joints.Select(j =>
                new SpringBone { Node = Find(j.Node), Tail = j.Tail, Stiffness = j.Stiffness, Drag = j.Drag, Gravity = j.Gravity, Radius = j.Radius })],
            Colliders = [.. spring.Colliders.Select(c => new SpringCollider { Node = Find(c.Node), Start = c.Start, End = c.End, Radius = c.Radius })]
        });
        return root;

        Transform? Find(GlbNode? node) => node is null ? null : nodes.GetValueOrDefault(node);
    }

    private static void AddNodes(List<GlbNode> sources, Transform parent, Dictionary<GlbNode, Transform> nodes)
    {
        foreach (GlbNode source in sources)
        {
            Transform node = nodes[source] = Scene.Create(source.Name, parent).Transform;
            node.SetLocalPose(source.Position, source.Rotation);
            node.LocalScale = source.Scale;
            AddNodes(source.Children, node, nodes);
        }
    }

    private static Material Make(VrmMaterial source, IReadOnlyList<Texture> textures)
    {
        var material = new Material(Shaders.Get(source.IsToon ? "toon" : "lit")) { Name = source.Name };
        material.Set(BaseMap, source.Texture < 0 ? null : textures[source.Texture]);
        material.Set(BaseColor, source.Color);
        material.Set(Smoothness, 1 - source.Roughness);
        material.Set(Metallic, source.Metal);
        material.Set(Cutoff, source.Cutoff);
        material.SetKeyword("_ALPHATEST_ON", source.Cutoff > 0);
        material.SetKeyword("_FADES", true);
        if (source.IsDoubleSided)
            material.Set(Cull, 0);
        return material;
    }
}
