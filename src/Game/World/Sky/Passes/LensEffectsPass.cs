/*
 * Draws the drops into a small field, copies the camera's picture at half size, and then
 * composites the effects over the picture. The copy must come first, because the composite draws
 * into the same picture that it bends.
 */
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>Drops that run down the lens and bend the picture, and flakes that settle on it.</summary>
internal sealed class LensEffectsPass(Material material) : OrvelSkyPass(material, SkyPassNames.Lens, PassOrder.AfterTransparent + 4)
{
    private const int PassComposite = 0, PassDropField = 1, PassCopy = 2;
    private const int MipCount = 3;
    private const float MinRain = 0.002f, WindSlant = 0.04f;

    private readonly bool _mips = !GameDataManager.isMobile;
    private RenderTexture _copy = null!, _drops = null!;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        ref readonly WeatherState state = ref State;
        Int2 size = camera.View.Size, field = Scaled(camera, Math.Clamp(Tier.lensFieldScale, 0.125f, 1), minSize: 8);
        float rain = state.precipitationFactor * state.rain;
        // Only the wind along the camera's right counts: a wind blowing straight at the lens gives
        // 0 and no slant.
        float across = Vector3.Dot(new Vector3(state.windDirection.X, 0, state.windDirection.Y), camera.Camera.Transform.Right);
        commands.SetGlobal(Ids.LensParams, new Vector4(rain, state.precipitationFactor * state.snow, state.windSpeed * across * WindSlant, _mips ? 1 : 0));
        commands.SetGlobal(Ids.LensField, new Vector4(1f / field.X, 1f / field.Y, (float)size.X / size.Y, 0));
        // In snow or hardly any rain, the drop field is neither drawn nor bound; the shader still
        // gets the rain amount in LensParams.
        if (rain > MinRain)
        {
            EnsureTexture(commands, ref _drops, Describe(field), "_OrvelLensDrops");
            Draw(commands, _drops, PassDropField);
            commands.SetTexture(Ids.LensDrops, _drops);
        }

        // The refraction in a drop is out of focus: a half-size copy is enough, and thick drops read a smaller mip level.
        TextureInfo copy = Describe(Scaled(camera, 0.5f, minSize: 1), camera.Color.Info.Format);
        // A texture has only log2(height) + 1 levels: a copy 540 high could have 10 and gets 3,
        // one 2 high gets 2.
        if (_mips)
            copy = copy with { MipCount = Math.Min(MipCount, int.Log2(copy.Height) + 1), Filter = TextureFilter.Mipmaps };
        EnsureTexture(commands, ref _copy, copy, "_OrvelLensSource");
        commands.SetTexture(Ids.LensSource, camera.Color);
        Draw(commands, _copy, PassCopy);
        if (_mips)
            commands.MakeMips(_copy);

        // The same slot held the full picture for the copy; now it must hold the copy.
        commands.SetTexture(Ids.LensSource, _copy);
        Draw(commands, camera.Color, PassComposite);
    }
}
