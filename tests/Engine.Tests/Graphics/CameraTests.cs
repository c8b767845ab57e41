using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Game rules aim with cameras, so all of this must work without a graphics device.</summary>
public sealed class CameraTests
{
    [Theory]
    [InlineData(false, 0, 0, 10, 960, 540)]
    [InlineData(false, 5.7735f, 0, 10, 1500, 540)]
    [InlineData(false, 0, -5.7735f, 10, 960, 0)]
    [InlineData(true, 0, 5, 100, 960, 1080)]
    [InlineData(true, -5, 0, 2, 420, 540)]
    public void A_point_is_found_on_the_screen_and_the_ray_there_meets_it(bool orthographic, float x, float y, float z, float screenX, float screenY)
    {
        using var host = new SceneHost(new StepClock());
        Camera camera = Scene.Create("camera").Add<Camera>(c => c.Orthographic = orthographic);
        camera.Transform.Position = new Vector3(100, 20, -50);
        camera.Transform.Rotation = Turn.Euler(20, 130, 0);
        Vector3 point = camera.Transform.ToWorld(new Vector3(x, y, z));

        Vector3 place = camera.WorldToScreen(point);
        Ray ray = camera.ScreenRay(new Vector2(place.X, place.Y));

        Assert.Equal(screenX, place.X, 0.5f);
        Assert.Equal(screenY, place.Y, 0.5f);
        Assert.Equal(z, place.Z, 0.01f);
        Vector3 way = point - ray.Origin;
        Assert.True((way - ray.Direction * Vector3.Dot(way, ray.Direction)).Length() < 0.01f, "The ray misses the point.");
    }

    [Fact]
    public void A_point_behind_the_camera_says_so() => InScene(camera => Assert.True(camera.WorldToScreen(new Vector3(0, 0, -5)).Z < 0));

    [Fact]
    public void A_part_of_the_screen_has_its_own_centre() => InScene(camera =>
    {
        camera.Viewport = new RectF(0.5f, 0, 0.5f, 0.5f);
        Vector3 place = camera.WorldToScreen(new Vector3(0, 0, 5));
        Assert.Equal(new Vector2(1440, 270), new Vector2(place.X, place.Y));
    });

    [Fact]
    public void Without_a_picture_cameras_still_take_their_turns()
    {
        var turns = new List<string>();
        void Listen(Camera camera) => turns.Add(camera.Name);
        using var host = new SceneHost(new StepClock());
        Scene.Create("second").Add<Camera>(c => c.Order = 5);
        Scene.Create("first").Add<Camera>();
        Camera.Drawn += Listen;
        host.StepFrame(0.02f);
        Camera.Drawn -= Listen;

        Assert.Equal(["first", "second"], turns.Where(static name => name is "first" or "second"));
    }

    private static void InScene(Action<Camera> check)
    {
        using var host = new SceneHost(new StepClock());
        check(Scene.Create("camera").Add<Camera>());
    }
}
