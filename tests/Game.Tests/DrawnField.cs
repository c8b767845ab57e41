/*
 * Renders the test field off screen and hands the picture back as pixels. Look points the camera,
 * lets the game run while the camera is on, and passes the target texture to Read, which waits for
 * the device to deliver it. Display, device, target and field are built in this order and disposed
 * in reverse, because the later ones rest on the earlier.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Engine.Gl;

namespace Vantrel.Tests;

/// <summary>The flat field under a summer sky, with a graphics device. A picture is rendered on request.</summary>
public sealed class DrawnField : IDisposable
{
    private readonly SdlDisplay _display;
    private readonly GlDevice _device;
    private readonly RenderTexture _target;

    public DrawnField(int width = 320, int height = 180)
    {
        _display = OffscreenDisplay.Open(new Int2(width, height));
        _device = new GlDevice(_display.Gl.FindFunction);
        _target = new RenderTexture(width, height, depth: null);
        Field = new TestField(device: _device);
        Game.Display.SetSize(new Int2(64, 36));
        Scene.Create("sky").Add<SceneSky>(static sky => (sky.hour, sky.latitude, sky.dayOfYear) = (10, 50, 172));
        // The camera starts disabled, so it draws into the target while Look has it enabled.
        Eye = Scene.Create("eye").Add<Camera>(eye => (eye.Target, eye.FieldOfView, eye.PostProcess, eye.Enabled) = (_target, 30, true, false));
        Eye.CullingMask = LayerMask.Of(SceneLayers.DefaultLayer, SceneLayers.TerrainLayer, SceneLayers.BuildingLayer, SceneLayers.VehicleRig);
    }

    public TestField Field { get; }
    public HeadlessGame Game => Field.Game;
    public Camera Eye { get; }

    /// <param name="name">Name of the picture. If <c>TARNHOLD_PICTURES</c> names a folder, the picture is kept there, for people to look at.</param>
    public PixelBlock Look(Vector3 from, Vector3 at, string name)
    {
        // The direction is the difference of the two points, so they must not be equal.
        Eye.Transform.SetPose(from, Turn.Look(at - from));
        Eye.Enabled = true;
        Game.Run(0.04f);
        Eye.Enabled = false;

        PixelBlock picture = Read(_target);
        if (Environment.GetEnvironmentVariable("TARNHOLD_PICTURES") is { } folder)
            File.WriteAllBytes(Path.Combine(folder, name + ".png"), picture.ToPng());
        return picture;
    }

    public PixelBlock Read(Texture texture)
    {
        PixelBlock? picture = null;
        // The block comes through the callback in its own time, so the game keeps running until it
        // is there, for at most 10 s.
        _device.Read(texture, new RectInt(0, 0, texture.Width, texture.Height), block => picture = block);
        Game.RunUntil(() => picture is not null, atMostSeconds: 10);
        return picture!;
    }

    public void Dispose()
    {
        Field.Dispose();
        _target.Dispose();
        _device.Dispose();
        _display.Dispose();
    }
}
