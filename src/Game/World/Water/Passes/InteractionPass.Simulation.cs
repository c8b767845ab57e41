using Ids = Vantrel.Core.WaterShaderIds;

namespace Vantrel.Core;

/// <param name="Delta">Seconds of each substep.</param>
/// <param name="Injected">Spheres drawn, over all windows and substeps.</param>
public readonly record struct SimulationStats(int Substeps, float Delta, int Spheres, int Injected);

// The simulation of waves that run on by themselves, and of the foam that they leave.
public sealed partial class InteractionPass
{
    /// <summary>Bodies push the water at their position this many seconds ahead, or the bow wave would lag behind the bow.</summary>
    private const float VelocityOffset = 0.04f;

    /// <summary>Side of the square that a sphere influences, in radii.</summary>
    private const float SphereReach = 8;

    private readonly PingPong[] _sim = [.. Enumerable.Range(0, WaterInteractionComponent.MaxCascades).Select(static cascade => new PingPong($"_OrvelWaterSimX{cascade}", $"_OrvelWaterSimY{cascade}"))];
    private readonly PingPong _foam = new("_OrvelWaterFoamX", "_OrvelWaterFoamY");
    private readonly Vector4[] _cascadeWindows = new Vector4[WaterInteractionComponent.MaxCascades];
    private readonly Matrix4x4[] _instanceMatrices = new Matrix4x4[WaterInteractionComponent.MaxSpheres];
    private readonly Vector4[] _instanceData = new Vector4[2 * WaterInteractionComponent.MaxSpheres];
    private RenderTexture? _height;

    public SimulationStats LastSimulation { get; private set; }

    /// <summary>
    /// Number and length of the simulation's substeps. A long frame is cut short: the water then runs slower
    /// than the clock, but stays stable.
    /// </summary>
    public static (int Count, float Seconds) Substeps(float dt, WaterTuning tuning)
    {
        const float tolerance = 0.02f;
        int most = Math.Max(1, tuning.simMaxSubsteps), count = Math.Clamp((int)MathF.Ceiling(dt * tuning.simFrequency - tolerance), 1, most);
        return (count, Math.Clamp(dt, 0, most / tuning.simFrequency) / count);
    }

    private bool EnsureSimulation(WaterInteractionComponent interaction, GraphicsDevice device, PixelFormat pair)
    {
        TextureInfo single = GetSquareInfo(interaction.Resolution, OrvelWaterRenderFeature.Pick(device, PixelFormat.R16F, PixelFormat.R32F));
        bool isFresh = OrvelRenderFeature.ReAlloc(ref _height, single, "_OrvelWaterDynHeightTex") | _foam.Ensure(single);
        for (int cascade = 0; cascade < interaction.Cascades; cascade++)
            isFresh |= _sim[cascade].Ensure(single with { Format = pair });
        return isFresh;
    }

    private void ReleaseSimulation()
    {
        OrvelRenderFeature.Free(ref _height);
        _foam.Free();
        foreach (PingPong cascade in _sim)
            cascade.Free();
    }

    /// <summary>Runs the simulation. Leaves the near texture as the target.</summary>
    private void RenderSim(CommandList commands, WaterInteractionComponent interaction)
    {
        WaterTuning tuning = interaction.Tuning;
        float dt = GameTime.Delta;
        (int substeps, float step) = Substeps(dt, tuning);
        int injected = 0;
        commands.SetGlobal(Ids.DynSim, new Vector4(step, tuning.simDamping, tuning.simCourant, tuning.simGravity));
        for (int cascade = 0; cascade < interaction.Cascades; cascade++)
        {
            PingPong waves = _sim[cascade];
            BeginWindow(commands, interaction, cascade, waves);
            for (int i = 0; i < substeps; i++)
            {
                commands.SetTexture(Ids.SimPrev, waves.Read);
                Run(commands, PassSimStep, waves.Swap());
                injected += step > 0 ? InjectSpheres(commands, interaction, interaction.CascadeTexel(cascade), dt - step * (i + 1) - VelocityOffset) : 0;

                // From here on, the previous window is the present one: only the first substep has to follow the window's movement.
                commands.SetGlobal(Ids.DynWindowPrev, _cascadeWindows[cascade]);
            }

            commands.SetTexture(Ids.SimCascade[cascade], waves.Read);
        }

        LastSimulation = new SimulationStats(substeps, step, interaction.Spheres.Count, injected);
        commands.SetGlobal(Ids.DynCascade, _cascadeWindows);
        commands.SetGlobal(Ids.DynCascadeCount, new Vector4(interaction.Cascades));
        BeginWindow(commands, interaction, cascade: 0, _foam);
        Run(commands, PassCombine, _height!);

        commands.SetGlobal(Ids.DynSim, new Vector4(dt, tuning.simDamping, tuning.simCourant, tuning.simGravity));
        commands.SetGlobal(Ids.DynFoamSim, new Vector4(tuning.simFoamFadeRate, tuning.simFoamStrength, tuning.simFoamCoverage, tuning.simHorizontalDisplace));
        commands.SetTexture(Ids.FoamPrev, _foam.Read);
        commands.SetTexture(Ids.DynHeightTex, _height);
        Run(commands, PassFoamStep, _foam.Swap());
        InjectFoam(commands, interaction);

        commands.SetTexture(Ids.FoamSim, _foam.Read);
        Run(commands, PassPack, _field!);
    }

    private void BeginWindow(CommandList commands, WaterInteractionComponent interaction, int cascade, PingPong state)
    {
        (Vector2 corner, float size, float texel) = (interaction.CascadeWindowMin(cascade), interaction.CascadeSize(cascade), interaction.CascadeTexel(cascade));
        if (!_hasPrev)
            Clear(commands, state.Read);
        commands.SetGlobal(Ids.DynWindow, _cascadeWindows[cascade] = GetWindowVector(corner, size, texel));
        commands.SetGlobal(Ids.DynWindowPrev, GetWindowVector(_hasPrev ? interaction.CascadeWindowMinPrev(cascade) : corner, size, texel));
        SetWindowView(commands, corner, size);
    }

    /// <param name="texel">Minimum size of a sphere, or it would slip between the texels.</param>
    /// <param name="ago">The spheres are drawn where they were this many seconds ago.</param>
    private int InjectSpheres(CommandList commands, WaterInteractionComponent interaction, float texel, float ago)
    {
        int count = 0;
        for (int i = 0; i < interaction.Spheres.Count; i++)
        {
            WaterSphereInput sphere = interaction.Spheres[i];
            if (sphere.radius < texel)
                continue;

            Vector3 position = sphere.position - sphere.velocity * ago;
            _instanceMatrices[count] = GetGroundQuadMatrix(new Vector2(position.X, position.Z), SphereReach * sphere.radius);
            _instanceData[2 * count] = new Vector4(position.X, position.Z, sphere.radius, sphere.weight);
            _instanceData[2 * count++ + 1] = new Vector4(sphere.velocity, sphere.innerMultiplier);
        }

        commands.DrawInstanced(Quad, _instanceMatrices.AsSpan(0, count), _instanceData.AsSpan(0, 2 * count), dynamicMaterial, PassSimInject);
        return count;
    }

    private void InjectFoam(CommandList commands, WaterInteractionComponent interaction)
    {
        int count = interaction.Foams.Count;
        for (int i = 0; i < count; i++)
        {
            (Vector3 position, float radius, float amount) = interaction.Foams[i];
            (_instanceMatrices[i], _instanceData[i]) = (GetGroundQuadMatrix(new Vector2(position.X, position.Z), 2 * radius), new Vector4(position.X, position.Z, radius, amount));
        }

        commands.DrawInstanced(Quad, _instanceMatrices.AsSpan(0, count), _instanceData.AsSpan(0, count), dynamicMaterial, PassFoamInject);
    }

    /// <summary>Ping-pong buffer: a step reads one texture and writes the other.</summary>
    private sealed class PingPong(string firstName, string secondName)
    {
        private RenderTexture? _first, _second;
        private bool _readsSecond;

        public RenderTexture Read => (_readsSecond ? _second : _first)!;

        /// <returns>The texture to write, which becomes the one to read.</returns>
        public RenderTexture Swap()
        {
            _readsSecond = !_readsSecond;
            return Read;
        }

        public bool Ensure(in TextureInfo info) => OrvelRenderFeature.ReAlloc(ref _first, info, firstName) | OrvelRenderFeature.ReAlloc(ref _second, info, secondName);

        public void Free()
        {
            OrvelRenderFeature.Free(ref _first);
            OrvelRenderFeature.Free(ref _second);
        }
    }
}
