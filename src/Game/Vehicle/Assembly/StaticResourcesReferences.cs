/*
 * Holds the curves, textures and render targets that units and screens reach through one static
 * instance. Creation publishes the instance, the first frame builds the default data, material and
 * render targets, and the dirt textures arrive later from an asynchronous load. Removal disposes
 * the two render targets created here.
 */
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Resources that units and screens share. They are kept across scenes.</summary>
public sealed class StaticResourcesReferences : SceneComponent
{
    private const int ModulePictureSize = 512, ReplayWidth = 640, ReplayHeight = 400;

    /// <summary>Recoil of a barrel over time.</summary>
    public AnimationCurve? FireCurve;

    /// <summary>Maps drags on the touch screen to turns of the camera.</summary>
    public AnimationCurve? TouchInputCurve;
    public UserSightData? UserSightData;
    public Texture? dirtTex;
    public Texture? snowDirtTex;
    public Texture? sandDirtTex;
    public RenderTexture? topCameraModuleRT;
    public RenderTexture? replayCameraModuleRT;

    /// <summary>Null until the component is created.</summary>
    public static StaticResourcesReferences? Instance { get; private set; }

    public VehicleFireCrossEffectData? defaultFireCrossEffectData { get; set; }
    public PhysicsMaterial? upperHingeJointMaterial { get; set; }

    /// <summary>
    /// Instance is set before OnFirstFrame runs, so a reader that finds it can still meet null in
    /// the properties filled there.
    /// </summary>
    protected override void OnCreated() => Instance = this;

    protected override void OnFirstFrame()
    {
        // Applied to the root, since this component may sit deeper in the hierarchy.
        Transform.Root.Object.KeepAcrossScenes();
        defaultFireCrossEffectData = new VehicleFireCrossEffectData
        {
            minFov = 1.25f,
            minIntensity = 0.35f,
            maxFov = 20,
            maxIntensity = 0.4f,
            isSmoothness = 0.2f,
            isRounded = true,
            isStaticSightRect = true
        };
        upperHingeJointMaterial = new PhysicsMaterial { Friction = 1, FrictionCombine = Combine.Maximum };
        topCameraModuleRT = new RenderTexture(ModulePictureSize, ModulePictureSize, depth: null) { Name = "module picture" };
        replayCameraModuleRT = new RenderTexture(ReplayWidth, ReplayHeight, depth: null) { Name = "damage replay" };
        // Not awaited: the three textures are null until their loads finish.
        LoadDirt().Forget("Pictures of dirt");
    }

    private async Task LoadDirt()
    {
        // The loads run one after another, so an exception in one leaves the later textures unset.
        dirtTex = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Texture>("dirt.texture");
        sandDirtTex = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Texture>("sanddirt.texture");
        snowDirtTex = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Texture>("snowdirt.texture");
    }

    protected override void OnRemoved()
    {
        topCameraModuleRT?.Dispose();
        replayCameraModuleRT?.Dispose();
        // If a newer component has already taken the place, it stays registered.
        if (Instance == this)
            Instance = null;
    }
}
