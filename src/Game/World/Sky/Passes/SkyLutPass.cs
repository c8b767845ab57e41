/*
 * Draws the tables in order: transmittance, multiple scattering, then the sky views, binding each
 * of the first two before the next is drawn. The first two are kept until the haze changes
 * noticeably, while the sky views follow the sun and moon and are redrawn at the tier's interval.
 * All cameras share these tables.
 */
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>Bakes the atmosphere LUTs: transmittance, multiple scattering, and the sky view by sun and by moon.</summary>
internal sealed class SkyLutPass(Material material) : OrvelSkyPass(material, SkyPassNames.Lut, PassOrder.BeforeScene)
{
    private const int PassTransmittance = 0, PassMultiScat = 1, PassSkyView = 2;
    private const int TransmittanceWidth = 256, TransmittanceHeight = 64, MultiScatSize = 32;
    private const float MieStep = 0.01f, FaintestMoon = 0.0005f;

    private RenderTexture _transmittance = null!, _multiScat = null!, _skyView = null!, _skyViewMoon = null!;

    // The haze for which the LUTs were baked.
    private float? _bakedMie, _multiScatMie;
    /// <summary>
    /// False until the sky view has been drawn into its present textures.
    /// </summary>
    private bool _skyViewReady;
    private int _frame;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        EnsureTargets(commands);
        commands.SetGlobal(Ids.Planet, Source.Planet.ToShaderVector(Source.Planet.AltitudeKm(camera.View.Position.Y)));
        Bake(commands, _transmittance, PassTransmittance, ref _bakedMie);
        commands.SetTexture(Ids.TransmittanceLut, _transmittance);
        commands.SetGlobal(Ids.SkyViewLutTexel, new Vector4(_skyView.Width, _skyView.Height, 1f / _skyView.Width, 1f / _skyView.Height));

        bool isUsed = OrvelSkyRenderFeature.UsesSkyView(Tier);
        float moon = SkyLightModel.MoonSkyScale(State, Lighting);
        // While the sky view is unused, its state is forgotten, so that both tables are drawn anew
        // when it is needed again.
        if (isUsed)
            Bake(commands, _multiScat, PassMultiScat, ref _multiScatMie);
        else
            (_skyViewReady, _multiScatMie) = (false, null);
        commands.SetTexture(Ids.MultiScatLut, isUsed ? _multiScat : null);

        // The counter stands last, so only the main camera advances it. An interval of 3 draws in
        // frames 0, 3 and 6; a tier value of 0 counts as 1, as the remainder by 0 would throw.
        bool isDue = isUsed && OrvelRenderFeature.IsMainGameCamera(camera.Camera) && _frame++ % Math.Max(Tier.skyViewInterval, 1) == 0;
        // Another camera draws the sky view only if there is none yet.
        if (isDue || isUsed && !_skyViewReady)
        {
            _skyViewReady = true;
            DrawSkyView(commands, _skyView, new Vector4(State.sunDirection, 1));
            if (moon > FaintestMoon)
                DrawSkyView(commands, _skyViewMoon, new Vector4(State.moonDirection, moon));
        }

        // An unused table is set to null, which shaders read as black.
        commands.SetTexture(Ids.SkyViewLut, isUsed ? _skyView : null);
        // At or below the limit the moon's table is not redrawn, so its old contents must not be
        // bound.
        commands.SetTexture(Ids.SkyViewMoonLut, isUsed && moon > FaintestMoon ? _skyViewMoon : null);
    }

    private void EnsureTargets(CommandList commands)
    {
        // New textures are only cleared, so the baked haze is forgotten to force both bakes. The
        // single | creates the second even if the first is new.
        if (EnsureTexture(commands, ref _transmittance, Describe(new Int2(TransmittanceWidth, TransmittanceHeight)), "_OrvelTransmittanceLut")
            | EnsureTexture(commands, ref _multiScat, Describe(new Int2(MultiScatSize, MultiScatSize)), "_OrvelMultiScatLut"))
            _bakedMie = _multiScatMie = null;

        TextureInfo view = Describe(new Int2(Math.Max(Tier.skyViewWidth, 16), Math.Max(Tier.skyViewHeight, 9)));
        // Resetting the counter makes the main camera draw at once and restarts the interval.
        if (EnsureTexture(commands, ref _skyView, view, "_OrvelSkyViewLut") | EnsureTexture(commands, ref _skyViewMoon, view, "_OrvelSkyViewMoonLut"))
            (_skyViewReady, _frame) = (false, 0);
    }

    private void Bake(CommandList commands, RenderTexture table, int pass, ref float? bakedMie)
    {
        float mie = MathF.Max(State.mieStrength, 0.05f);
        // Null means not baked yet. The haze is compared with the baked value, so slow changes add
        // up: baked at 0.50, the table still serves at 0.505 and is redrawn at 0.52.
        if (bakedMie is { } baked && MathF.Abs(mie - baked) <= MieStep)
            return;

        // Set the haze here: if the weather was set late in the frame, it is not in the shader globals yet.
        bakedMie = mie;
        // Replaces only Y and keeps the other components that are already set.
        commands.SetGlobal(Ids.SkyParams, ShaderGlobals.Get(Ids.SkyParams) with { Y = mie });
        Draw(commands, table, pass);
    }

    private void DrawSkyView(CommandList commands, RenderTexture table, Vector4 light)
    {
        commands.SetGlobal(Ids.SkyLight, light);
        Draw(commands, table, PassSkyView);
    }
}
