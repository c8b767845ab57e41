/*
 * Emits two particle effects around the camera while it is under water and the quality tier allows
 * them. Activation builds both systems below a common root with emission off, and ApplyTier stores
 * the tier. Update then reads the shared water state each time, switches both emitters together
 * and moves them with the camera. Deactivation destroys the root.
 */
namespace Vantrel.Core;

public readonly record struct WaterUnderwaterVfxComponentConfig(IWaterStateSource Source, WaterTuning Tuning, WaterCatalog Catalog);

/// <summary>Surrounds a camera under water with rising bubbles and shafts of sunlight.</summary>
public sealed class WaterUnderwaterVfxComponent : GameComponent<WaterUnderwaterVfxComponentConfig>, INotPooled, IUpdatable
{
    private const float BubbleBox = 24, BubbleRate = 30;
    private const float ShaftBox = 40, ShaftRate = 3, ShaftDistance = 12, ShaftSpeed = 6, ShaftAlpha = 0.35f;

    private SceneObject? _root;
    private ParticleSystem? _bubbles, _shafts;
    private WaterQualityTier _tier;

    public override int UpdateOrder => 200;

    public override void OnActivate()
    {
        _root = Scene.Create("OrvelWaterUnderwaterVfx");
        _bubbles = Scene.Create("Bubbles", _root.Transform).Add<ParticleSystem>(CreateBubbles);
        _shafts = Scene.Create("Shafts", _root.Transform).Add<ParticleSystem>(CreateShafts);
    }

    /// <summary>
    /// Takes effect at the next Update. Until the first call the default tier has underwaterFx 0,
    /// which keeps both emitters off.
    /// </summary>
    public void ApplyTier(in WaterQualityTier tier) => _tier = tier;

    public void Update(float dt)
    {
        ref readonly WaterState state = ref Config.Source.State;
        bool isEmitting = _tier.underwaterFx > 1 && state.isCameraUnderwater;
        _bubbles!.Emission.IsOn = _shafts!.Emission.IsOn = isEmitting;
        // Turning emission off only stops new particles, so the pose and tint stay as they were
        // last set.
        if (!isEmitting)
            return;

        // Without a sun the light falls straight down.
        Vector3 light = SceneHost.Current.Service<RenderPipeline>().Sun?.Transform.Forward ?? -Vector3.UnitY;
        _root!.Transform.Position = state.cameraPosition;
        // Set after the root has moved, because the shafts are its child and would be carried
        // along. They start 12 m from the camera towards the light and travel along it.
        _shafts.Transform.SetPose(state.cameraPosition - light * ShaftDistance, Turn.Look(light));
        // Fades with depth: at a height of -10 and a falloff of 0.08, alpha is 0.35 * e^-0.8,
        // about 0.16.
        _shafts.Tint = Color.White with { A = ShaftAlpha * MathF.Exp(state.cameraWaterHeight * Config.Tuning.underwaterDepthFalloff) };
    }

    public override void OnDeactivate()
    {
        SceneNodeManager.ObjectDestroy(_root);
        base.OnDeactivate();
    }

    private void CreateBubbles(ParticleSystem system)
    {
        (system.Loops, system.Lifetime, system.Speed, system.Size, system.MaxParticles) = (true, 6, 0, new EffectValue(0.04f, 0.14f), 400);
        system.Tint = Color.White with { A = 0.6f };
        system.Emission = new ParticleEmission { IsOn = false, PerSecond = BubbleRate };
        system.Shape = new ParticleShape { Kind = ParticleShapeKind.Box, Size = new Vector3(BubbleBox) };
        // Speed is 0, so this alone moves the bubbles: 1.8 to 3.6 m upwards in their lifetime of
        // 6.
        system.Motion.Velocity = new ParticleVector { X = new(-0.15f, 0.15f), Y = new(0.3f, 0.6f), Z = new(-0.15f, 0.15f) };
        system.Look.Material = Config.Catalog.bubbleMaterial;
    }

    private void CreateShafts(ParticleSystem system)
    {
        Color unseen = Color.White with { A = 0 };
        (system.Loops, system.Lifetime, system.Speed, system.Size, system.MaxParticles) = (true, 5, ShaftSpeed, new EffectValue(2, 4), 32);
        // 3 per second living for 5 gives about 15 shafts at once, below the limit of 32.
        system.Emission = new ParticleEmission { IsOn = false, PerSecond = ShaftRate };
        system.Shape = new ParticleShape { Kind = ParticleShapeKind.Box, Size = new Vector3(ShaftBox, ShaftBox, 4) };
        system.Ageing.Tint = new EffectColor((0, unseen), (0.3f, Color.White), (0.7f, Color.White), (1, unseen));
        system.Look = new ParticleLook { Material = Config.Catalog.lightShaftMaterial, Form = ParticleForm.Stretched, Length = 6 };
    }
}
