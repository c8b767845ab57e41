/*
 * Draws the near mist into one pair of textures while reading the pair from the previous run, and
 * swaps the pairs each time, so that the picture builds on its own history.
 */
using static Vantrel.Core.CloudRenderSettings;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>Low-resolution picture of the mist around a camera inside the clouds, used while the clouds are not ray-marched directly.</summary>
internal sealed class CloudNearPass(Material material) : OrvelSkyPass(material, SkyPassNames.Near, PassOrder.BeforeScene)
{
    private const int PassNear = 4;

    private RenderTexture _main = null!, _aux = null!, _olderMain = null!, _olderAux = null!;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        TextureInfo info = Describe(new Int2(NearWidth, NearHeight));
        // The single | creates all four textures even if the first is new.
        bool isNew = EnsureTexture(commands, ref _main, info, "_OrvelCloudNear") | EnsureTexture(commands, ref _olderMain, info, "_OrvelCloudNear")
            | EnsureTexture(commands, ref _aux, info, "_OrvelCloudNearAux") | EnsureTexture(commands, ref _olderAux, info, "_OrvelCloudNearAux");
        (_main, _olderMain, _aux, _olderAux) = (_olderMain, _main, _olderAux, _aux);

        // After the swap, the older pair holds what was drawn last time.
        commands.SetTexture(Ids.CloudNearPrev, _olderMain);
        commands.SetTexture(Ids.CloudNearAuxPrev, _olderAux);
        // The history gets no weight after a gap or if a texture is new, since old or merely
        // cleared contents would show through.
        commands.SetGlobal(Ids.CloudNearGen, new Vector4(ranLastFrame && !isNew ? NearHistoryWeight : 0, 1f / NearWidth, 1f / NearHeight, 0));
        commands.SetTargets(_main, _aux);
        commands.DrawFullscreen(Material, PassNear);
        commands.SetTexture(Ids.CloudNear, _main);
        commands.SetTexture(Ids.CloudNearAux, _aux);
        // OrvelSkyRenderFeature zeroes this before queueing, so X is 1 only when the pass has run.
        commands.SetGlobal(Ids.CloudNearParams, new Vector4(1, 0, 1f / NearWidth, 1f / NearHeight));
    }
}
