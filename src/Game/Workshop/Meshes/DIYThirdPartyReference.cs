using Vantrel.Core.AssetSystem;

namespace Vantrel.Core.Data;

/// <summary>
/// An imported model in the scene. The names of its nodes define their purpose: nodes below "HitBox" are plates,
/// below "Module" modules, below "Visual" the visible shape, and below "Collider" the shape that pushes against the
/// world.
/// </summary>
public sealed class DIYThirdPartyReference : DIYBaseReference
{
    /// <summary>Fraction of the picture's height down to which each LOD but the coarsest is shown.</summary>
    private static readonly float[] LodRatios = [0.4f, 0.3f, 0.1f, 0.05f, 0.025f];

    /// <summary>Pixels of refused models that cost one piece. As many as all models of a design may take use up its whole budget.</summary>
    private const long PixelsPerPiece = ModelImporter.MaxMemory / SceneBudgets.Design;

    public Transform? modelHolder;

    private string _loadedName = "";
    private byte[]? _loadedBuffer;

    /// <summary>The import of the model. The reference keeps it alive, so that other parts with the same model can share it.</summary>
    private Task<GltfImport?>? _import;
    private GltfImport? _model;

    public static float GetLODRatio(int level) => LodRatios.ElementAtOrDefault(level);

    /// <summary>Removes the present model unless it is the needed one. Returns false if it is.</summary>
    /// <param name="loadedName">Path of the needed model.</param>
    /// <param name="buffer">The file's content. A file may change under the same path.</param>
    public bool CheckIfRefreshNode(string loadedName, byte[]? buffer = null)
    {
        if (loadedName == _loadedName && (buffer == _loadedBuffer || _loadedBuffer is not null && buffer is not null && buffer.AsSpan().SequenceEqual(_loadedBuffer)))
            return false;

        foreach (Transform child in modelHolder!.Children.Reverse().ToArray())
            child.Object.Destroy();
        AssetShaderManager.DestroyOwnedMaterials(ownedMaterials);
        (renderers, HitBoxs, InternalModules) = ([], [], []);
        (_loadedName, _loadedBuffer, _model) = (loadedName, buffer, null);
        return true;
    }

    /// <summary>Whether the vehicle's other models leave enough memory for this one.</summary>
    internal bool HasRoomFor(GltfImport model) => model.Pixels <= ModelImporter.MaxMemory - CountPixels();

    public async Task AsyncLoadModel(byte[] buffer)
    {
        _import = GltfManager.Instance.AsyncImport(buffer, ModelImporter.MaxMemory - CountPixels());
        if (await _import is not { } model)
        {
            GameLog.Error(LogModule.DIY, "Failed to load gltf model from buffer");

            // A stranger's design full of refused models would keep the game busy for minutes. Equal parts share one import.
            if (!GetOtherModels().Any(part => part._loadedBuffer == buffer))
                SceneBudget.Charge(GltfManager.Instance.GetRefusedPixels(buffer) / PixelsPerPiece);
            return;
        }

        // The part may have gone, or may show another model by now.
        if (!this.Exists() || _loadedBuffer != buffer)
            return;

        _model = model;
        int before = modelHolder!.ChildCount;
        model.InstantiateMainScene(modelHolder);
        List<MeshRenderer> seen = [];
        foreach (Transform root in modelHolder.Children.Skip(before))
            root.Object.Collect(seen);
        ClassifyNodes([.. modelHolder.Children.Skip(before).SelectMany(GetSubtree)]);
        renderers = [.. seen.Where(static renderer => renderer is { Enabled: true, Materials.Count: > 0 })];
        IsolateMaterials();
    }

    /// <summary>Memory of the vehicle's other models, counted as <see cref="GltfImport.Pixels"/>.</summary>
    private long CountPixels() => GetOtherModels().Select(static part => part._model).Distinct().Sum(static model => model?.Pixels ?? 0);

    private IEnumerable<DIYThirdPartyReference> GetOtherModels() =>
        (Object.GetAbove<DIYVehicleComponentsReferenceManager>()?.Object.Collect<DIYThirdPartyReference>(inactive: true) ?? []).Where(part => part != this);

    private static IEnumerable<Transform> GetSubtree(Transform node) => node.Children.SelectMany(GetSubtree).Prepend(node);

    private void ClassifyNodes(Transform[] nodes)
    {
        (List<HitBox> plates, List<InternalModule> modules) = ([], []);
        foreach (Transform node in nodes)
        {
            SceneObject part = node.Object;
            switch (node.Parent?.Object.Name)
            {
                case "HitBox":
                    HitBox plate = VehicleHitBoxImportUtil.SetupHitBox(part);
                    VehicleHitBoxImportUtil.SetHitBoxViaName(part.Name, plate);
                    Hide(part);
                    plates.Add(plate);
                    break;
                case "Module":
                    InternalModule module = VehicleHitBoxImportUtil.SetupInternalModule(part);
                    VehicleHitBoxImportUtil.SetInternalModuleViaName(part.Name, module);
                    Hide(part);
                    modules.Add(module);
                    break;
                case "Visual":
                    AddLodGroup(part);
                    PutOnVehicleLayer(node);
                    break;
                case "Collider":
                    if (part.Get<MeshRenderer>() is { Mesh: { } mesh } renderer)
                    {
                        renderer.Enabled = false;
                        part.Add<MeshCollider>(collider => (collider.Mesh, collider.Convex) = (mesh, true));
                    }

                    PutOnVehicleLayer(node);
                    break;
            }
        }

        (HitBoxs, InternalModules) = ([.. plates], [.. modules]);
    }

    /// <summary>Hides a node, but keeps its renderer, which provides the bounds.</summary>
    private static void Hide(SceneObject part) => part.Get<MeshRenderer>()?.Materials = [];

    /// <summary>Copies the materials, since parts with the same model can be painted differently.</summary>
    private void IsolateMaterials()
    {
        var copies = new Dictionary<Material, Material>();
        foreach (MeshRenderer renderer in renderers)
            renderer.Materials = [.. renderer.Materials.Select(CopyOf)];

        Material CopyOf(Material source)
        {
            if (source is not null && !copies.TryGetValue(source, out Material? copy))
            {
                copies.Add(source, copy = new Material(source));
                ownedMaterials.Add(copy);
            }

            return source is null ? source! : copies[source];
        }
    }

    /// <summary>Adds a LOD group to a node with "LOD" in its name: the node is the finest LOD, and its children are the coarser ones.</summary>
    private static void AddLodGroup(SceneObject node)
    {
        if (!node.Name.Contains("LOD") || node.Transform.ChildCount == 0)
            return;

        var levels = new List<LodLevel> { new() { Height = GetLODRatio(0), Renderers = [.. node.Components.OfType<MeshRenderer>()] } };
        foreach (Transform child in node.Transform.Children.Take(LodGroup.MaxLevels - 1))
            levels.Add(new LodLevel { Height = GetLODRatio(levels.Count), Renderers = [.. child.Object.Collect<MeshRenderer>()] });

        // The coarsest LOD is shown at any distance.
        levels[^1].Height = 0;
        node.Add<LodGroup>(group => group.Levels = levels);
    }

    private static void PutOnVehicleLayer(Transform root)
    {
        foreach (Transform node in GetSubtree(root))
            node.Object.Layer = SceneLayers.VehicleRig;
    }
}
