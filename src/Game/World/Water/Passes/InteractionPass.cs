/*
 * Draws the water's disturbances by GPU passes and publishes the results as global textures and
 * vectors. Each frame, NearActive keeps count of the calm time, Plan stores which windows to draw,
 * and Record then ensures the textures and draws the windows planned. The near window starts from
 * the simulation or from a cleared texture, gets the rings on top, and is then turned into slopes;
 * the wake window is redrawn from its stamps. Because the simulation continues from its last
 * state, _hasPrev decides whether that state may be used or must first be cleared. Release unbinds
 * and frees everything, after which Record can start anew.
 */
using Ids = Vantrel.Core.WaterShaderIds;

namespace Vantrel.Core;

/// <summary>
/// Renders disturbances of the sea into two windows around the camera, which the sea's shader reads: a near one
/// for rings and simulated waves (a height-field wave equation), and a wide one for wakes. Each has a texture of
/// height and foam, and one of slopes.
/// </summary>
public sealed partial class InteractionPass(Material dynamicMaterial, Material stampMaterial) : RenderPass
{
    /// <summary>
    /// Pass indices within dynamicMaterial; they must match the order of the passes in its shader.
    /// The next line's indices count within stampMaterial instead.
    /// </summary>
    private const int PassSimStep = 0, PassSimInject = 1, PassCombine = 2, PassFoamStep = 3, PassFoamInject = 4, PassPack = 5, PassNormal = 6;
    private const int PassStamp = 0, PassRing = 1;

    /// <summary>The simulation goes on for this long after the last disturbance.</summary>
    private const float SimQuietSeconds = 5;

    /// <summary>
    /// Global texture slots that Release sets to null, so that they do not go on pointing to freed
    /// textures.
    /// </summary>
    private static readonly ShaderProperty[] Published =
        [Ids.DynTex, Ids.DynNormalTex, Ids.WakeTex, Ids.WakeNormalTex, Ids.DynSrc, Ids.SimPrev, Ids.FoamPrev, Ids.FoamSim, Ids.DynHeightTex, .. Ids.SimCascade];

    private RenderTexture? _field, _normal, _wake, _wakeNormal;
    private Mesh? _quad;
    /// <summary>
    /// The interaction's Generation at the last Record. A different one makes the textures count as
    /// fresh, even if none was reallocated.
    /// </summary>
    private int _generation = -1;
    private bool _drawNear, _drawWake, _hadWake;

    /// <summary>Whether the near textures hold the water of the last frame.</summary>
    private bool _hasPrev;
    /// <summary>
    /// Starts at the limit, so the simulation stays idle until the first disturbance sets this to
    /// 0.
    /// </summary>
    private float _quietSeconds = SimQuietSeconds;

    public override int Order => PassOrder.BeforeScene;
    public override string Name => OrvelWaterRenderFeature.InteractionName;
    public bool HasTargets => _field is not null;

    /// <summary>
    /// Unit square on the ground around the origin, so the scale in GetGroundQuadMatrix is directly
    /// the side length.
    /// </summary>
    private Mesh Quad => _quad ??= new Mesh([new(-0.5f, 0, -0.5f), new(0.5f, 0, -0.5f), new(0.5f, 0, 0.5f), new(-0.5f, 0, 0.5f)], [0, 2, 1, 0, 3, 2])
    {
        Name = "OrvelWaterQuad",
        Uv = [Vector2.Zero, Vector2.UnitX, Vector2.One, Vector2.UnitY]
    };

    /// <summary>Sets which windows to draw. Must be called in every frame, also if there are none: after a pause the water starts still.</summary>
    public void Plan(bool drawNear, bool drawWake) => (_drawNear, _drawWake, _hasPrev) = (drawNear, drawWake, _hasPrev && drawNear);

    /// <summary>Whether the near window has anything to show. Must be called once a frame, since it also counts the seconds of calm.</summary>
    public bool NearActive(WaterInteractionComponent interaction)
    {
        // Without the simulation nothing carries over between frames, so an empty ring list means
        // an empty window.
        if (interaction.Mode != EWaterInteraction.Sim)
            return interaction.Rings.Count > 0;

        // One sphere, foam or ring restarts the count. In calm frames of 0.5 s, the ninth reaches
        // 4.5 and still draws; the tenth reaches 5 and stops.
        _quietSeconds = interaction.Spheres.Count + interaction.Foams.Count + interaction.Rings.Count > 0 ? 0 : _quietSeconds + GameTime.Delta;
        return _quietSeconds < SimQuietSeconds;
    }

    public override void Record(CommandList commands, CameraContext camera)
    {
        // Needs an active interaction; there is no fallback for null.
        WaterInteractionComponent interaction = WaterSystem.ActiveInteraction!;
        bool isFresh = EnsureTargets(interaction, camera.Pipeline.Device);
        // Fresh textures hold no earlier water. With _hasPrev false, BeginWindow clears the state
        // it reads and takes the present window as the previous one too.
        _hasPrev &= !isFresh;
        commands.SetView(camera.ViewBlock);
        if (_drawNear)
            DrawNear(commands, interaction);
        else
            commands.SetGlobal(Ids.DynMode, Vector4.Zero);

        // The full-size wake is redrawn each time, but its mips only when it reappears, when
        // textures are fresh, or on even frames. In between, the coarser levels lag behind.
        if (_drawWake)
            DrawWake(commands, interaction, makeMips: !_hadWake || isFresh || camera.FrameNumber % 2 == 0);
        else
            commands.SetGlobal(Ids.WakeMode, Vector4.Zero);
        (_hasPrev, _hadWake) = (_drawNear, _drawWake);
    }

    public void Release()
    {
        if (!HasTargets)
            return;

        // Unbind first, free afterwards.
        foreach (ShaderProperty texture in Published)
            ShaderGlobals.SetTexture(texture, null);
        OrvelRenderFeature.Free(ref _field);
        OrvelRenderFeature.Free(ref _normal);
        OrvelRenderFeature.Free(ref _wake);
        OrvelRenderFeature.Free(ref _wakeNormal);
        ReleaseSimulation();
        _quad?.Dispose();
        (_quad, _hasPrev, _generation) = (null, false, -1);
    }

    /// <param name="last">The size of a texel, or the metres over which the window fades out.</param>
    private static Vector4 GetWindowVector(Vector2 corner, float size, float last) => new(corner, 1 / size, last);

    /// <summary>Sets the projection from world space to the texels of a window, from above.</summary>
    private static void SetWindowView(CommandList commands, Vector2 corner, float size) => commands.SetGlobal(Ids.WindowVP, new Matrix4x4(
        2 / size, 0, 0, 0,
        0, 0, 0, 0,
        0, 2 / size, 0, 0,
        -2 * corner.X / size - 1, -2 * corner.Y / size - 1, 0.5f, 1));

    /// <summary>
    /// The quad is scaled before it is moved; the other way round, the centre would be scaled too.
    /// </summary>
    private static Matrix4x4 GetGroundQuadMatrix(Vector2 centre, float size) => Matrix4x4.CreateScale(size) * Matrix4x4.CreateTranslation(centre.X, 0, centre.Y);

    private static TextureInfo GetSquareInfo(int side, PixelFormat format) => new(side, side, format) { Wrap = TextureWrap.Clamp };

    /// <summary>
    /// Leaves the texture as the target, which DrawNear and DrawWake rely on for what they draw
    /// next.
    /// </summary>
    private static void Clear(CommandList commands, RenderTexture texture)
    {
        commands.SetTarget(texture);
        commands.ClearColor(Vector4.Zero);
    }

    /// <returns>True if the content of the textures is no longer valid.</returns>
    private bool EnsureTargets(WaterInteractionComponent interaction, GraphicsDevice device)
    {
        PixelFormat pair = OrvelWaterRenderFeature.Pick(device, PixelFormat.Rg16F, PixelFormat.Rg32F);
        int near = interaction.Resolution, wide = interaction.WakeResolution;
        // The single | is deliberate: || would stop at the first true and leave the remaining
        // textures unallocated. The wake gets a full mip chain, for example 10 + 1 = 11 levels for
        // a side of 1024.
        bool isFresh = _generation != interaction.Generation
            | OrvelRenderFeature.ReAlloc(ref _field, GetSquareInfo(near, pair), "_OrvelWaterDynTex")
            | OrvelRenderFeature.ReAlloc(ref _normal, GetSquareInfo(near, PixelFormat.Rg8), "_OrvelWaterDynNormalTex")
            | OrvelRenderFeature.ReAlloc(ref _wake, GetSquareInfo(wide, pair) with { MipCount = BitOperations.Log2((uint)wide) + 1, Filter = TextureFilter.Mipmaps }, "_OrvelWaterWakeTex")
            | OrvelRenderFeature.ReAlloc(ref _wakeNormal, GetSquareInfo(wide, PixelFormat.Rg8), "_OrvelWaterWakeNormalTex");
        _generation = interaction.Generation;
        return interaction.Mode == EWaterInteraction.Sim ? EnsureSimulation(interaction, device, pair) | isFresh : isFresh;
    }

    private void DrawNear(CommandList commands, WaterInteractionComponent interaction)
    {
        WaterTuning tuning = interaction.Tuning;
        bool isSimulated = interaction.Mode == EWaterInteraction.Sim;
        // Both branches leave _field as the target, and DrawRings draws into it without setting
        // one.
        if (isSimulated)
            RenderSim(commands, interaction);
        else
            Clear(commands, _field!);

        // Rings are added after the simulation has been packed, so they never enter its state.
        // They must precede DrawNormals, which reads _field and changes the target.
        DrawRings(commands, interaction);
        DrawNormals(commands, _field!, _normal!, GetWindowVector(interaction.WindowMin, interaction.Size, interaction.Texel), tuning);
        commands.SetTexture(Ids.DynTex, _field);
        commands.SetTexture(Ids.DynNormalTex, _normal);
        commands.SetGlobal(Ids.DynParams, GetWindowVector(interaction.WindowMin, interaction.Size, tuning.dynEdgeFade));
        // The first component is 2 with simulation, 1 with rings alone, and 0 when Record skips
        // the window. The last is the number of texels per unit of length.
        commands.SetGlobal(Ids.DynMode, new Vector4(isSimulated ? 2 : 1, isSimulated ? tuning.simHorizontalDisplace : 0, tuning.simDisplaceClamp, 1 / interaction.Texel));
    }

    private void DrawRings(CommandList commands, WaterInteractionComponent interaction)
    {
        // Without the simulation, no view has been set for this window yet.
        SetWindowView(commands, interaction.WindowMin, interaction.Size);
        for (int i = 0; i < interaction.Rings.Count; i++)
        {
            WaterRingInput ring = interaction.Rings[i];
            // A ring of radius 2 and speed 4 has radius 8 at age 1.5. The minimum keeps the
            // division below from being by zero.
            float radius = MathF.Max(ring.radius + ring.age * ring.speed, 0.01f);
            // The amplitude fades linearly: at age 1 of 4 seconds, 3/4 is left. An age beyond the
            // ring's seconds would turn its sign.
            commands.SetGlobal(Ids.StampRing, new Vector4(ring.centre, radius, ring.amplitude * (1 - ring.age / ring.seconds)));
            // Starting radius over present radius: 1 at birth, 2 / 8 = 0.25 in the example above.
            commands.SetGlobal(Ids.StampParams, new Vector4(0, 0, MathF.Max(ring.radius, 0.01f) / radius, 0));
            commands.DrawMesh(Quad, GetGroundQuadMatrix(ring.centre, 2 * radius), stampMaterial, PassRing);
        }
    }

    private void DrawWake(CommandList commands, WaterInteractionComponent interaction, bool makeMips)
    {
        Clear(commands, _wake!);
        SetWindowView(commands, interaction.WakeWindowMin, interaction.WakeSize);
        for (int i = 0; i < interaction.Stamps.Count; i++)
        {
            WaterStampInput stamp = interaction.Stamps[i];
            commands.SetTexture(Ids.StampTex, stamp.texture);
            commands.SetGlobal(Ids.StampParams, new Vector4(stamp.heightScale, stamp.foamStrength, 0, 0));
            // The identity matrix means that the stamp's mesh must already be in world space.
            commands.DrawMesh(stamp.mesh, Matrix4x4.Identity, stampMaterial, PassStamp);
        }

        // Moves the target from _wake to _wakeNormal, so all stamps must be drawn by now.
        DrawNormals(commands, _wake!, _wakeNormal!, GetWindowVector(interaction.WakeWindowMin, interaction.WakeSize, interaction.WakeTexel), interaction.Tuning);
        if (makeMips)
            commands.MakeMips(_wake!);
        commands.SetTexture(Ids.WakeTex, _wake);
        commands.SetTexture(Ids.WakeNormalTex, _wakeNormal);
        commands.SetGlobal(Ids.WakeParams, GetWindowVector(interaction.WakeWindowMin, interaction.WakeSize, interaction.Tuning.wakeEdgeFade));
        commands.SetGlobal(Ids.WakeMode, new Vector4(1, interaction.Tuning.wakeHeightMaxSpacing, 0, 1 / interaction.WakeTexel));
    }

    /// <summary>
    /// Heights and slopes must be different textures, as one is read while the other is written.
    /// </summary>
    private void DrawNormals(CommandList commands, RenderTexture heights, RenderTexture slopes, Vector4 window, WaterTuning tuning)
    {
        commands.SetGlobal(Ids.DynNormalGen, new Vector4(tuning.dynNormalStrength, 0, 0, 0));
        // Replaces the window that the simulation may have left in this global.
        commands.SetGlobal(Ids.DynWindow, window);
        commands.SetTexture(Ids.DynSrc, heights);
        Run(commands, PassNormal, slopes);
    }

    /// <summary>Draws a pass into the texture, which remains the target.</summary>
    private void Run(CommandList commands, int pass, RenderTexture target)
    {
        commands.SetTarget(target);
        commands.DrawFullscreen(dynamicMaterial, pass);
    }
}
