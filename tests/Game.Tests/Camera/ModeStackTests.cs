/*
 * Checks how a stack of camera modes blends, enters, leaves and queues its modes. Register adds a
 * FakeMode that places the camera at a fixed x, so the x that Look reads after a frame tells how
 * far a blend has come. The fakes write to one shared log, which shows the order of enter and exit
 * across modes. The first mode registered is active without a call to SetMode.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class ModeStackTests : IDisposable
{
    /// <summary>
    /// Initializers run from top to bottom, and the game has to run before the camera is created in
    /// its scene.
    /// </summary>
    private readonly HeadlessGame _game = HeadlessGame.Start(1, () => { });
    private readonly PlayerCameraModeStack _stack = new();
    private readonly List<string> _log = [];
    private readonly Camera _camera = Scene.Create("Eye").Add<Camera>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_new_mode_fades_in_and_ends_the_old_one_when_it_covers_it()
    {
        FakeMode near = Register(EPlayerCameraMode.GroundThirdPerson, x: 0), far = Register(EPlayerCameraMode.GroundFollow, x: 10, blendTime: 0.5f);
        Assert.False(_stack.SetMode(near.Mode), "it was on already");
        Assert.True(_stack.SetMode(far.Mode));
        // A blend of 0.5 seconds gains a fifth per frame of 0.1, so x goes 2, 4, 6, 8 on its way
        // to 10. The old mode has no exit in the log yet, because it is still partly visible.
        Assert.Equal([2, 4, 6, 8], [Look(0.1f), Look(0.1f), Look(0.1f), Look(0.1f)]);
        Assert.Equal(["enter GroundFollow"], _log);

        // A mode without a blend time takes over at once, even in the middle of a transition.
        Assert.True(_stack.SetMode(near.Mode));
        Assert.Equal(0, Look(0.1f));
        // The unfinished newer mode leaves first, then the older one, which is then entered
        // afresh.
        Assert.Equal(["enter GroundFollow", "exit GroundFollow", "exit GroundThirdPerson", "enter GroundThirdPerson"], _log);
    }

    [Fact]
    public void A_mode_that_returns_before_it_is_gone_keeps_its_share_of_the_picture()
    {
        FakeMode a = Register(EPlayerCameraMode.GroundThirdPerson, x: 0, blendTime: 1), b = Register(EPlayerCameraMode.GroundFollow, x: 10, blendTime: 1);
        _stack.SetMode(b.Mode);
        Assert.Equal(3, Look(0.3f), 0.001f);
        _stack.SetMode(a.Mode);
        // A frame of no length shows the picture without moving the blend on: b still has its 30
        // percent, hence x = 3. Since a never left, it is not entered again either.
        Assert.Equal(3, Look(0), 0.001f);
        Assert.Equal(["enter GroundFollow"], _log);
    }

    [Fact]
    public void Switches_asked_for_by_modes_come_afterwards_and_never_without_end()
    {
        FakeMode a = Register(EPlayerCameraMode.GroundThirdPerson, x: 0), b = Register(EPlayerCameraMode.GroundFollow, x: 10);
        a.Entered = () => _stack.SetMode(b.Mode);
        b.Entered = () => _stack.SetMode(a.Mode);
        // Each entry asks for the other mode. The stack works off b, a, b, a, b, then reports one
        // error and drops the chain with b active.
        _stack.SetMode(b.Mode);
        Assert.Equal(["PlayerCameraModeStack pending switch overflow"], _game.Errors);
        Assert.Equal(5, _log.Count(static line => line.StartsWith("enter")));

        // Cleared first, or the next switch would start the chain again.
        a.Entered = b.Entered = null;
        _stack.SetMode(a.Mode);
        a.Updated = () => _stack.SetMode(b.Mode);
        // The request made during the update waits: this frame still shows a, and the next one
        // shows b.
        Assert.Equal(0, Look(0.1f));
        Assert.Equal(10, Look(0.1f));
    }

    [Fact]
    public void The_players_key_goes_round_the_modes_that_it_may_choose()
    {
        Register(EPlayerCameraMode.GroundThirdPerson, x: 0);
        Assert.False(_stack.SetNextUserMode());
        Register(EPlayerCameraMode.Death, x: 1, isForUser: false);
        Register(EPlayerCameraMode.GroundTopOrbit, x: 2);
        // Passes over Death, which the player may not choose, and the next call wraps round to the
        // first mode.
        Assert.True(_stack.SetNextUserMode());
        Assert.Equal(EPlayerCameraMode.GroundTopOrbit, _stack.ActiveMode);
        Assert.True(_stack.SetNextUserMode());
        Assert.Equal(EPlayerCameraMode.GroundThirdPerson, _stack.ActiveMode);
    }

    private FakeMode Register(EPlayerCameraMode id, float x, float blendTime = 0, bool isForUser = true)
    {
        var mode = new FakeMode(id, x, blendTime, isForUser, _log);
        _stack.RegisterMode(mode);
        return mode;
    }

    /// <summary>X coordinate of the camera after a frame.</summary>
    private float Look(float dt)
    {
        _stack.Evaluate(new PlayerCameraFrameContext(0, dt, 0.04f, IsCut: false), _camera);
        // Rounded so that the tests can compare blended values exactly.
        return MathF.Round(_camera.Transform.Position.X, 3);
    }

    private sealed class FakeMode(EPlayerCameraMode id, float x, float blendTime, bool isForUser, List<string> log) : IPlayerCameraMode
    {
        public Action? Entered, Updated;

        public EPlayerCameraMode Mode => id;
        public bool CanUserTrigger => isForUser;
        public PlayerCameraTransitionParams BlendIn => new(blendTime, EPlayerCameraBlendFunction.Linear, 2);
        public void Update() => Updated?.Invoke();
        public void FixedUpdate() { }
        public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view) => view.Position = new Vector3(x, 0, 0);

        public void OnEnter()
        {
            // Logged before the callback, so that a switch requested there appears after this
            // entry.
            log.Add($"enter {id}");
            Entered?.Invoke();
        }

        public void OnExit() => log.Add($"exit {id}");
    }
}
