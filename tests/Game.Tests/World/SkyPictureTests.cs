/*
 * Draws a small scene with a real graphics device and checks that light, shadow, haze and sky fit
 * the same sun. The test sets up the sky for an hour, gets the sun's direction separately from
 * CelestialSolver, and derives from it where shadow and bright sky must be. Seen then turns the
 * camera to a place and returns the colour of one pixel in the middle of the picture.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>Renders a post on a plain under the sky at different hours.</summary>
public sealed class SkyPictureTests
{
    private const int Side = 96;
    private const float PostHeight = 3;

    [Theory, InlineData(6), InlineData(12), InlineData(18.5f)]
    public void Sun_shadows_haze_and_sky_agree(float hour)
    {
        using SdlDisplay display = OffscreenDisplay.Open(new Int2(Side, Side));
        using var device = new GlDevice(display.Gl.FindFunction);
        using var host = new SceneHost(new StepClock());
        host.AddService(new RenderPipeline(device));
        using var target = new RenderTexture(Side, Side, depth: null);
        Camera camera = Scene.Create("camera").Add<Camera>(camera => (camera.Target, camera.Far, camera.FieldOfView) = (target, 100_000, 20));
        // Day 172 is 21 June in a year without a leap day, the date that the solver is given
        // below.
        Scene.Create("sky").Add<SceneSky>(sky => (sky.hour, sky.latitude, sky.dayOfYear) = (hour, 50, 172));
        // Two metres thick around Y = -1, so the surface of the plain lies at Y = 0.
        AddBox(new Vector3(0, -1, 0), new Vector3(80_000, 2, 80_000));
        AddBox(new Vector3(0, PostHeight / 2, 0), new Vector3(2, PostHeight, 2));

        // The sun's direction comes from the almanac, not from the light in the scene.
        Vector3 toSun = CelestialSolver.Solve(new DateTime(2022, 6, 21).AddHours(hour), 50, 0, 0).sunDirection;
        Vector3 sunward = Vector3.Normalize(toSun with { Y = 0 }), aside = Vector3.Cross(Vector3.UnitY, sunward), eye = new(0, 20, 0), post = new(0, 2, 0);

        // A point halfway along the shadow, counted from the post's side, which is 1 m from its
        // middle. The length is the height times the horizontal over the vertical part of the
        // sun's direction, capped at twice the height. At 45 degrees this gives 1 + 1.5 = 2.5 m,
        // and for a low sun at most 4 m.
        Vector3 inShadow = -sunward * (1 + 0.5f * PostHeight * MathF.Min(2, (toSun with { Y = 0 }).Length() / toSun.Y));
        Assert.True(Seen(inShadow + Vector3.UnitY * 6, inShadow).Length() < 0.9f * Seen(Vector3.UnitY * 6 - inShadow, -inShadow).Length(), "the shadow falls away from the sun");
        Assert.True(Seen(post + sunward * 6, post).Length() > 1.1f * Seen(post - sunward * 6, post).Length(), "the sunny side is the brighter one");
        // Aims 0.1 radians below the sun, so that the sky beside it is compared and not its disc.
        Vector3 up = Vector3.UnitY * MathF.Tan(MathF.Asin(toSun.Y) - 0.1f);
        Assert.True(Seen(eye, eye + sunward + up).Length() > 1.1f * Seen(eye, eye - sunward + up).Length(), "so is the sky towards the sun");

        foreach (Vector3 way in (Vector3[])[sunward, aside, -sunward])
        {
            // From 20 m up, land 20 km away is only 0.001 radians below the horizon. At 20 degrees
            // one of 96 pixels spans more than 0.003 radians and would mix land with sky, hence
            // the narrow view.
            Vector3 haze = Seen(eye, way * 20_000, fieldOfView: 0.2f), horizon = Seen(eye, eye + way + Vector3.UnitY * 0.02f, fieldOfView: 0.2f);
            Assert.True(Vector3.Distance(haze, horizon) < 0.06f, $"Towards {way} the far land is {haze}, the sky above it {horizon}.");
        }

        Vector3 Seen(Vector3 from, Vector3 place, float fieldOfView = 20)
        {
            camera.FieldOfView = fieldOfView;
            // The slight shift aside gives the view a horizontal part when it looks straight down,
            // where a heading could not be determined otherwise.
            camera.Transform.SetPose(from, Turn.Look(place - from + aside * 0.001f));
            host.StepFrame(0.02f);
            byte[] pixel = [];
            device.Read(target, new RectInt(Side / 2, Side / 2, 1, 1), block => pixel = block!.Pixels);
            // The first step draws the new view; the pixel requested after it is delivered by the
            // end of this one.
            host.StepFrame(0.02f);
            return new Vector3(pixel[0], pixel[1], pixel[2]) / 255;
        }
    }

    private static void AddBox(Vector3 middle, Vector3 size)
    {
        var box = new MeshBuilder { Color = new Color(0.2f, 0.2f, 0.2f) };
        box.AddBox(middle, size);
        Scene.Create("box").Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Material) = (box.Build(), new Material(Shaders.Get("lit"))));
    }
}
