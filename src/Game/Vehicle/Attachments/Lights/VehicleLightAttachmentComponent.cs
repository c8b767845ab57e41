/*
 * Gives one light its glowing surface and keeps the shader in step with two switches, isLightOn
 * and isVisible. AsyncInitialize loads a glass material or a template, copies the materials and
 * fills two lists, which are empty until then. Values from the attachment are written once, at the
 * end of that build, while RefreshLight runs again when a switch changes. A switch set before the
 * build is done still counts, because the build ends by reading both.
 */
namespace Vantrel.Core;

public readonly record struct VehicleLightAttachmentComponentConfig(VehicleLightAttachment Data);

/// <summary>Prepares the emissive surface of one light, and switches it on and off.</summary>
public sealed class VehicleLightAttachmentComponent : GameComponent<VehicleLightAttachmentComponentConfig>, IExteriorVisibilityConsumer
{
    private const string LightMaterial = "lightmaterial.prefab", Blinks = "_ISBLINKER";

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor"), Emission = ShaderProperty.Id("_Emission");
    private static readonly ShaderProperty IsLightOnProp = ShaderProperty.Id("_IsLightOn"), StartTime = ShaderProperty.Id("_StartTime");
    private static readonly ShaderProperty BlinkerFrequent = ShaderProperty.Id("_BlinkerFrequent"), BlinkerStep = ShaderProperty.Id("_BlinkerStep");

    private readonly List<Material> _materials = [];
    private readonly List<MeshRenderer> _meshRenderers = [];
    private readonly Lifetime _life = new();
    /// <summary>
    /// Kept after completion, so that repeated calls, as after a change of attachments, get the
    /// same task. OnRecycled clears it to allow a new build.
    /// </summary>
    private Task? _initialization;
    private SceneObject? _lightInstance;

    public PropValue<bool> isLightOn { get; } = new(false);
    public PropValue<bool> isVisible { get; } = new(true);

    private VehicleLightAttachment Data => Config.Data;

    /// <summary>
    /// The live list, empty until the task of AsyncInitialize completes, so callers await that
    /// first.
    /// </summary>
    public IReadOnlyList<MeshRenderer> GetMeshRenderers() => _meshRenderers;

    /// <summary>Prepares the surface, once. Called by the vehicle's light management.</summary>
    public Task AsyncInitialize() => _initialization ??= AsyncBuild(_life.Begin());

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(isLightOn, (_, _) => RefreshLight());
        Listen(isVisible, (_, _) => RefreshLight());
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _life.End();
        SceneNodeManager.ObjectDestroy(_lightInstance);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_initialization, _lightInstance) = (null, null);
        _materials.Clear();
        _meshRenderers.Clear();
        isLightOn.Reset();
        isVisible.Reset();
    }

    /// <summary>
    /// CustomShape does not get here, since AsyncBuild handles it first. Circle and undefined
    /// values share the last arm.
    /// </summary>
    private static string TemplateOf(EVehicleLightSizeType shape) => shape switch
    {
        EVehicleLightSizeType.RectSmall => "lightrectsmall.prefab",
        EVehicleLightSizeType.RectMiddle => "lightrectmiddle.prefab",
        EVehicleLightSizeType.RectLarge => "lightrectlarge.prefab",
        EVehicleLightSizeType.HalfCircle => "lighthalfcircle.prefab",
        _ => "lightcircle.prefab"
    };

    private async Task AsyncBuild(CancellationToken token)
    {
        if (Data.lightSizeType == EVehicleLightSizeType.CustomShape)
        {
            Material? glass = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Material>(LightMaterial);
            // Loading may outlast the activation; the check stops a cancelled build before it
            // touches a renderer.
            token.ThrowIfCancellationRequested();
            // Each slot gets the glass in place of the model's own material, so a renderer with
            // three slots ends up with three copies. If the glass did not load, the model stays as
            // it is.
            foreach (MeshRenderer renderer in glass is null ? [] : Data.customShapeRenderers)
                AddRenderer(renderer, renderer.Materials.Select(_ => glass!));
        }
        else
        {
            SceneObject? template = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(TemplateOf(Data.lightSizeType));
            token.ThrowIfCancellationRequested();
            if (template is not null && Data.lightTransform is { } mount)
                Build(template, mount);
        }

        RefreshDefaultLight();
        RefreshLight();
    }

    private void Build(SceneObject template, Transform mount)
    {
        bool isSquare = Data.lightSizeType is EVehicleLightSizeType.RectSmall or EVehicleLightSizeType.RectMiddle or EVehicleLightSizeType.RectLarge;
        _lightInstance = Scene.Instantiate(template, mount.Position, mount.Rotation);
        // Sizes are in world space, so the scale is set while the instance has no parent. A
        // rectSize of (0.3, 0.1) gives (0.3, 0.1, 1); round shapes, half circles included, take
        // radiusSize on all three axes.
        _lightInstance.Transform.LocalScale = isSquare ? new Vector3(Data.rectSize, 1) : new Vector3(Data.radiusSize);
        _lightInstance.Transform.SetParent(mount);
        _lightInstance.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        foreach (MeshRenderer renderer in _lightInstance.Get<VehicleLightMonoComponent>()?.meshRenderers ?? [])
        {
            renderer.Object.Layer = mount.Object.Layer;
            AddRenderer(renderer, renderer.Materials.OfType<Material>());
        }
    }

    /// <summary>Copies the materials, so that every light has its own.</summary>
    private void AddRenderer(MeshRenderer renderer, IEnumerable<Material> patterns)
    {
        renderer.Materials = [.. patterns.Select(static pattern => new Material(pattern))];
        _meshRenderers.Add(renderer);
        _materials.AddRange(renderer.Materials);
    }

    private void RefreshDefaultLight()
    {
        foreach (Material material in _materials)
        {
            material.Set(BaseColor, Data.baseColor);
            material.Set(Emission, Data.emissionColor);
            material.SetKeyword(Blinks, Data.isBlinker);
            material.Set(BlinkerFrequent, Data.blinkerFrequency);
            material.Set(BlinkerStep, Data.blinkerStep);
        }
    }

    private void RefreshLight()
    {
        foreach (Material material in _materials)
        {
            material.Set(IsLightOnProp, isLightOn.Get() ? 1 : 0);
            // Stamped at each refresh, so a change of visibility renews it just as a change of the
            // light does.
            material.Set(StartTime, GameTime.Now);
        }

        foreach (MeshRenderer renderer in _meshRenderers)
        {
            // Renderers of a destroyed instance stay in the list from OnDeactivate until
            // OnRecycled. For the others, isVisible overrides all else; an unlit light then shows
            // its glass only with isAlwaysVisible.
            if (renderer.Exists())
                renderer.Enabled = isVisible.Get() && (Data.isAlwaysVisible || isLightOn.Get());
        }
    }
}
