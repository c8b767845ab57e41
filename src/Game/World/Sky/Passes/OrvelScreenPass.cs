namespace Vantrel.Core;

/// <summary>Draws one material over the camera's picture.</summary>
internal class OrvelScreenPass(Material material, string name, int order) : OrvelSkyPass(material, name, order)
{
    public override PassInputs Inputs => PassInputs.SceneDepth;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame) => Draw(commands, camera.Color, pass: 0);
}

/// <summary>Blends the air between scene and viewer over the picture: aerial perspective, shafts of light, clouds.</summary>
internal sealed class AtmospherePass(Material material) : OrvelScreenPass(material, SkyPassNames.Atmosphere, PassOrder.AfterTransparent + 2)
{
    public bool UseVolumetrics { get; set; }
    public bool UseCloudsDirect { get; set; }

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        commands.SetGlobal(WeatherShaderIds.VolumetricsReady, new Vector4(UseVolumetrics ? 1 : 0));
        commands.SetGlobal(WeatherShaderIds.CloudsDirectReady, new Vector4(UseCloudsDirect ? 1 : 0));
        base.Render(commands, camera, ranLastFrame);
    }
}
