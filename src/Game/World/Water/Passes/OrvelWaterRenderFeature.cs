/*
 * Plans the water's extra passes for a camera and keeps the shader globals that tell the sea which
 * of their results exist. Enqueue stores the frame's choices through each pass's Plan and adds the
 * pass to the queue; Record later reads them, so pass objects are reused between frames. The
 * global for ship foam starts at zero and is raised by FxPass once its mask is drawn. Without an
 * active interaction, textures are released and the globals go back to neutral values. Release
 * also drops the two passes that hold materials.
 */
using Ids = Vantrel.Core.WaterShaderIds;

namespace Vantrel.Core;

/// <summary>
/// The passes that the sea needs besides its surface: disturbances by hulls and shells, the foam behind ships, and the view under
/// water. Each runs only while it is needed.
/// </summary>
public sealed class OrvelWaterRenderFeature : OrvelRenderFeature
{
    public const string InteractionName = "Orvel Water Interaction", UnderwaterName = "Orvel Water Underwater", FxName = "Orvel Water FX";

    /// <summary>
    /// Seconds without disturbance or wake before the interaction pass releases its textures, so
    /// that a short lull does not cost their recreation.
    /// </summary>
    private const float IdleReleaseSeconds = 10;

    /// <summary>A camera lower than this above the water may have a part of its picture below.</summary>
    private const float UnderwaterGateMetres = 0.75f;

    public static readonly IReadOnlyList<string> PassSamplerNames = [InteractionName, UnderwaterName, FxName];

    private readonly FxPass _fx = new();
    private InteractionPass? _pass;
    private UnderwaterPass? _underwater;
    private float _idleSeconds;

    // State for diagnostics and tests.
    public bool LastNearActive { get; private set; }
    public bool LastWakeActive { get; private set; }
    public bool LastFxOn { get; private set; }
    /// <summary>
    /// Reads as default, and HasTargets as false, until a frame of the main camera has created the
    /// pass.
    /// </summary>
    public SimulationStats LastSimulation => _pass?.LastSimulation ?? default;
    public bool HasTargets => _pass is { HasTargets: true };

    public static string FormatReport(GraphicsDevice device) =>
        $"rg16f={FieldFormatSupported(device, PixelFormat.Rg16F)} rg32f={FieldFormatSupported(device, PixelFormat.Rg32F)} " +
        $"r16f={FieldFormatSupported(device, PixelFormat.R16F)} r32f={FieldFormatSupported(device, PixelFormat.R32F)}";

    /// <summary>
    /// All three uses are needed: a format that can be rendered to but not blended or filtered
    /// counts as unsupported.
    /// </summary>
    public static bool FieldFormatSupported(GraphicsDevice device, PixelFormat format) =>
        device.Supports(format, FormatUse.Render) && device.Supports(format, FormatUse.Blend) && device.Supports(format, FormatUse.Filter);

    /// <summary>
    /// Tests only the preferred format. The fallback is returned untested, so the caller must name
    /// one that the device can use.
    /// </summary>
    public static PixelFormat Pick(GraphicsDevice device, PixelFormat preferred, PixelFormat fallback) => FieldFormatSupported(device, preferred) ? preferred : fallback;

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (WaterSystem.ActiveInteraction is not { } interaction)
        {
            // The pass objects stay in their fields here, so their materials are reused when an
            // interaction returns.
            ReleaseTextures();
            return;
        }

        // Other cameras do not show the foam of ships: its mask matches the picture of the game's camera only.
        ShaderGlobals.Set(Ids.FxMode, Vector4.Zero);
        // Returning here also keeps the diagnostics and the idle clock to the main camera.
        // Otherwise each further camera would add the frame's time to the clock again.
        if (!IsMainGameCamera(camera.Camera))
            return;

        WaterCatalog catalog = interaction.Catalog;
        // Created when first needed, since the shaders come from the catalog of an active
        // interaction, and kept until Release so that materials are not made anew each frame.
        _pass ??= new InteractionPass(new Material(Shaders.Get(catalog.dynamicShader)), new Material(Shaders.Get(catalog.stampShader)));
        _underwater ??= new UnderwaterPass(new Material(Shaders.Get(catalog.underwaterShader)));

        LastFxOn = WaterSystem.Instance.FxWanted;
        if (LastFxOn)
            passes.Add(_fx.Plan(interaction.FxHalfRes));

        EnqueueInteraction(_pass, interaction, passes);

        // A thermal sight sees nothing through water, and does not need its colours.
        if (WaterSystem.Instance.StateSource!.State.cameraWaterHeight < UnderwaterGateMetres && camera.Camera.Profile.Tag == PassTag.Forward)
            passes.Add(_underwater.Plan(fogOnly: interaction.UnderwaterFx == 0));
    }

    protected override void Release()
    {
        // Must come before the fields are cleared: ReleaseTextures reaches the interaction pass
        // through _pass and would skip it once null.
        ReleaseTextures();
        (_pass, _underwater) = (null, null);
    }

    protected override void OnBroken() => ReleaseTextures();

    /// <summary>
    /// Globals keep their last value, so frames without the interaction pass must write these, or
    /// the sea would go on using vectors from the last frame that had it.
    /// </summary>
    private static void SetNeutral()
    {
        ShaderGlobals.Set(Ids.DynMode, Vector4.Zero);
        ShaderGlobals.Set(Ids.WakeMode, Vector4.Zero);
        ShaderGlobals.Set(Ids.DynParams, new Vector4(0, 0, 1, 1));
        ShaderGlobals.Set(Ids.WakeParams, new Vector4(0, 0, 1, 1));
    }

    private void EnqueueInteraction(InteractionPass pass, WaterInteractionComponent interaction, PassQueue passes)
    {
        // Near disturbances and wakes both need a mode and a valid window. Either of them alone is
        // enough to queue the pass.
        bool isOn = interaction.Mode != EWaterInteraction.None && interaction.WindowValid;
        (LastNearActive, LastWakeActive) = (isOn && pass.NearActive(interaction), isOn && interaction.Stamps.Count > 0);
        // Called even when both are false, so that the pass does not keep the plan of an earlier
        // frame.
        pass.Plan(LastNearActive, LastWakeActive);
        if (LastNearActive || LastWakeActive)
        {
            _idleSeconds = 0;
            passes.Add(pass);
            return;
        }

        SetNeutral();
        // At 60 frames per second the limit is passed after about 600 idle frames. From then on
        // Release is called on each idle frame, so it must bear repetition.
        if ((_idleSeconds += GameTime.Delta) > IdleReleaseSeconds)
            pass.Release();
    }

    private void ReleaseTextures()
    {
        SetNeutral();
        ShaderGlobals.Set(Ids.FxMode, Vector4.Zero);
        // No pass exists before the main camera's first frame with an interaction, hence the null
        // check.
        _pass?.Release();
        (LastNearActive, LastWakeActive, LastFxOn) = (false, false, false);
    }

    /// <summary>Renders the foam of ships into a screen-space mask.</summary>
    private sealed class FxPass : RenderPass
    {
        private const int FirstTransparentQueue = 2500;

        private static readonly PassTag Tag = PassTag.Id("WaterFX");
        /// <summary>
        /// An R8 mask stores just the first component, 0. The other three count when Pick falls
        /// back to Rgba8.
        /// </summary>
        private static readonly Vector4 ClearColor = new(0, 0.5f, 0.5f, 0.5f);

        private readonly DrawList _foam = new();
        private bool _halfRes;

        public override int Order => PassOrder.BeforeScene;
        public override string Name => FxName;

        public FxPass Plan(bool halfRes)
        {
            _halfRes = halfRes;
            return this;
        }

        public override void Record(CommandList commands, CameraContext camera)
        {
            int step = _halfRes ? 2 : 1;
            PixelFormat format = Pick(camera.Pipeline.Device, PixelFormat.R8, PixelFormat.Rgba8);
            // Integer division rounds down, so a width of 1919 gives 959 at half resolution. The
            // minimum of 1 keeps a picture one pixel wide from asking for an empty texture.
            RenderTexture mask = camera.Borrow(new TextureInfo(Math.Max(1, camera.Color.Width / step), Math.Max(1, camera.Color.Height / step), format) { Wrap = TextureWrap.Clamp });
            camera.Cull(LayerMask.All, Tag, _foam);
            commands.SetTarget(mask);
            commands.ClearColor(ClearColor);
            commands.SetView(camera.ViewBlock);
            commands.Draw(_foam, FirstTransparentQueue);
            // Mask and mode are set in the command list after the drawing, so later passes see the
            // mode raised only with a finished mask. If this pass is not queued, the zero from
            // Enqueue stands.
            commands.SetTexture(Ids.FxTex, mask);
            commands.SetGlobal(Ids.FxMode, Vector4.UnitX);
        }
    }

    /// <summary>Absorption and inscattering of the water between the camera and each pixel.</summary>
    private sealed class UnderwaterPass(Material material) : RenderPass
    {
        /// <summary>
        /// Indices into the material's shader passes; they must follow the order in the underwater
        /// shader.
        /// </summary>
        private const int PassCopy = 0, PassTransmit = 1, PassInscatter = 2;

        /// <summary>The tag of floating particles, which are drawn over the water's fog.</summary>
        private static readonly PassTag Tag = PassTag.Id("Underwater");

        private readonly DrawList _drifting = new();
        private bool _fogOnly;

        public override int Order => PassOrder.AfterTransparent + 2;
        public override string Name => UnderwaterName;
        public override PassInputs Inputs => PassInputs.SceneDepth;

        /// <param name="fogOnly">The fog is blended over the picture, without a copy.</param>
        public UnderwaterPass Plan(bool fogOnly)
        {
            _fogOnly = fogOnly;
            return this;
        }

        public override void Record(CommandList commands, CameraContext camera)
        {
            if (!_fogOnly)
            {
                // A draw cannot read the target it writes to, so the full effect reads a copy. The
                // copy has one sample per pixel even if the camera's picture has more.
                RenderTexture source = camera.Borrow(camera.Color.Info with { Samples = 1 });
                commands.Copy(camera.Color, source);
                commands.SetTexture(Ids.UnderwaterSource, source);
            }

            DeclareCameraColorTarget(commands, camera);
            // With fog only, two draws, transmittance and then inscattering, take the place of the
            // single one that reads the copy.
            commands.DrawFullscreen(material, _fogOnly ? PassTransmit : PassCopy);
            if (_fogOnly)
                commands.DrawFullscreen(material, PassInscatter);
            camera.Cull(LayerMask.Of(SceneLayers.DefaultLayer), Tag, _drifting);
            commands.Draw(_drifting);
        }
    }
}
