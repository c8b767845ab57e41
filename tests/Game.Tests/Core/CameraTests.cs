/*
 * Steps a headless game and counts the pictures that a rate-limited camera takes. The constructor
 * gives the limiter its camera and counts each OnTick in _pictures. Another test looks at which
 * camera CamManager puts in front.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class CameraTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, () => { });
    private readonly CertainFrameCameraRTComponent _rate;
    private int _pictures;

    public CameraTests()
    {
        SceneObject screen = Scene.Create("Replay");
        Camera camera = screen.Add<Camera>();
        _rate = screen.Add<CertainFrameCameraRTComponent>(rate => rate.targetCam = camera);
        _rate.OnTick += () => _pictures++;
    }

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(10, 20)]
    [InlineData(0, 0)]
    [InlineData(-1, 0)]
    public void A_camera_draws_so_often_a_second(int limit, int picturesInTwoSeconds)
    {
        _rate.SetLimitFrame(limit);
        _game.Run(2);
        // A limit of 10 over two seconds gives 20, and 16 to 21 pass. Where none are expected, one
        // is still let through.
        Assert.InRange(_pictures, picturesInTwoSeconds - 4, picturesInTwoSeconds + 1);
        // With a limit of 0 the camera itself stays enabled; with 10 or -1 it is off.
        Assert.Equal(limit == 0, _rate.targetCam!.Enabled);
    }

    [Fact]
    public void A_stopped_camera_draws_one_picture_when_asked()
    {
        _rate.SetLimitFrame(-1);
        _game.Run(1);
        _rate.ArmOneFrame();
        _game.Run(1);
        // The count covers both seconds, so a picture drawn before the request would fail here
        // too.
        Assert.Equal(1, _pictures);
    }

    [Fact]
    public void Without_a_camera_of_the_game_the_background_shows()
    {
        CamManager manager = Scene.Create("root").Add<CamManager>();
        _game.Run(0.1f);
        Camera background = manager.GetGameCamera()!;
        Assert.True(background.Object.Active);

        manager.AddCamera(_rate.targetCam!);
        Assert.Equal((_rate.targetCam, false), (manager.GetGameCamera(), background.Object.Active));
        manager.RemoveCamera(_rate.targetCam!);
        Assert.Equal((background, true), (manager.GetGameCamera(), background.Object.Active));
    }
}
