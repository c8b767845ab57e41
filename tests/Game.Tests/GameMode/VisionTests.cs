/*
 * Checks two separate questions: which enemies a team knows of, and which objects are worth
 * drawing. The first test asks VisionPlugin while enemies are seen, revealed, covered by smoke or
 * spotted by a friend. The second hands Target objects to VehicleOcclusionPlugin and moves a
 * camera around a wall. Both run on a Battlefield that the constructor enters with a PlainMode and
 * Dispose clears away; xunit makes a new instance for each test, so they share no state.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode;

public sealed class VisionTests : IDisposable
{
    private static readonly Vector3 South = new(-60, 45, -330);

    private readonly Battlefield _field = new();

    public VisionTests() => _field.Enter(new PlainMode());

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Enemies_are_spotted_by_the_player_or_revealed_unless_they_stand_in_smoke()
    {
        OfflineMainBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(Battlefield.AnyTank, South, Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 60);
        // The near enemy stands 60 units from the player, the far one about 770, so only the first
        // can be spotted without help.
        BaseInitSystem near = _field.Spawn(1, Team.blue, South + new Vector3(0, 0, 60)).Vehicle!, far = _field.Spawn(2, Team.blue, new Vector3(120, 40, 420)).Vehicle!;
        VisionPlugin vision = VisionPlugin.Instance!;

        // Wait until earlier reveals have ended.
        _field.Game.Run(6);
        Assert.Equal((true, false), (vision.IsVisibleToTeam(near, Team.red), vision.IsVisibleToTeam(far, Team.red)));
        Assert.Equal((false, true), (near.GetIdentity()!.IsHidden(), far.GetIdentity()!.IsHidden()));

        // An enemy that is not drawn cannot be spotted by the player, so after five seconds the
        // near one must be lost.
        vision.SetRenderVisible(near, false);
        vision.Reveal(far, 10);
        // The shorter reveal must not cut the longer one short. After five seconds the 3 have
        // passed, and the enemy is visible only if the 10 still count.
        vision.Reveal(far, 3);
        _field.Game.Run(5);
        Assert.Equal((false, true), (vision.IsVisibleToTeam(near, Team.red), vision.IsVisibleToTeam(far, Team.red)));

        // Smoke covers even a revealed enemy but does not stop the clock of the reveal. When it
        // clears, about 6 of the 10 seconds have passed and the enemy shows again; after another 6
        // the reveal is over.
        far.SmokeIntensities.Add(new Cloud(), 1);
        _field.Game.Run(0.5f);
        Assert.False(vision.IsVisibleToTeam(far, Team.red));
        far.SmokeIntensities.Clear();
        _field.Game.Run(0.5f);
        Assert.True(vision.IsVisibleToTeam(far, Team.red));
        _field.Game.Run(6);
        Assert.False(vision.IsVisibleToTeam(far, Team.red));

        // A player without a tank still sees enemies that a friend's gunner has spotted.
        player.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        vision.SetRenderVisible(near, true);
        OfflineBotBattlePlayer friend = BattlePlayerManager.Instance.CreateOfflineBotPlayer(3, "Friend", null);
        // The team is set before the bot joins and gets its vehicle, so that it fights on the
        // player's side from the start.
        friend.BotTeam = Team.red;
        GameModeManager.Instance.AddBattlePlayer(friend);
        friend.CreateVehicle(Battlefield.AnyTank, South + new Vector3(0, 0, -60), Quaternion.Identity);
        // The pattern waits for the vehicle, its logic and a target at once and treats a null in
        // any of them as not yet. Which enemy the gunner finds is left open, so the check uses the
        // one that was found.
        _field.Game.RunUntil(() => friend is { IsAlive: true, Vehicle: VehicleInitSystem { thinkLogic.SpottedTarget: not null } }, atMostSeconds: 60);
        BaseInitSystem found = ((VehicleInitSystem)friend.Vehicle!).thinkLogic!.SpottedTarget!;
        _field.Game.Run(0.3f);
        Assert.True(vision.IsVisibleToTeam(found, Team.red));
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void What_ground_and_houses_hide_from_the_camera_is_not_drawn()
    {
        Camera eye = Scene.Create("eye").Add<Camera>();
        // With this rotation the camera looks along positive Z, straight at the wall 50 units
        // ahead.
        eye.Transform.SetPose(new Vector3(0, 100, 0), Quaternion.Identity);
        CamManager.Instance.AddCamera(eye);
        SceneObject wall = Scene.Create("wall");
        wall.Layer = SceneLayers.BuildingLayer;
        wall.Transform.Position = new Vector3(0, 100, 50);
        wall.Add<BoxCollider>(box => box.Size = new Vector3(10, 10, 1));

        // The wall reaches 5 units to each side and upwards. The line to the target beside it
        // passes at x = 10, clear of it. The second point of the tall one is 20 up, so its line
        // crosses the wall's plane at 10, above the edge, and one free point is enough.
        Target near = new(0, 10), behindWall = new(0, 100), beside = new(20, 100), behindCamera = new(0, -100), tall = new(0, 100, 0, 20);
        Target[] all = [near, behindWall, beside, behindCamera, tall];
        foreach (Target target in all)
        {
            VehicleOcclusionPlugin.Instance!.Register(target);
            // Registering twice must count once; a second entry would show in the indices checked
            // at the end.
            VehicleOcclusionPlugin.Instance.Register(target);
        }

        _field.Game.Run(1);
        // The target behind the camera counts as visible: the direction of view plays no part
        // here, just what stands in between.
        Assert.Equal([true, false, true, true, true], all.Select(target => target.IsVisible));

        // After a cut, everything visible shows in the first frame.
        eye.Transform.Position += Vector3.UnitZ * 60;
        // From z = 60 the wall now lies between the camera and the targets at 10 and -100, while
        // those at 100 are free.
        _field.Game.Run(0.02f);
        Assert.Equal([false, true, true, false, true], all.Select(target => target.IsVisible));
        eye.Transform.Position -= Vector3.UnitZ * 60;

        VehicleOcclusionPlugin.Instance!.Unregister(near);
        wall.DestroyNow();
        _field.Game.Run(1);
        // The last target moves into the freed slot 0, the others keep their index, and the
        // removed one gets -1.
        Assert.Equal([-1, 1, 2, 3, 0], all.Select(target => target.CullingIndex));
        Assert.True(behindWall.IsVisible);
        CamManager.Instance.RemoveCamera(eye);
    }

    private sealed class Cloud : ISmokeAreaComponent
    {
        /// <summary>
        /// The cloud serves merely as a key in SmokeIntensities, so it needs neither a place nor
        /// any behaviour.
        /// </summary>
        public Transform SmokeTransform => null!;
        public void SetSmoke(float time, float duration, float scale) { }
    }

    private sealed class Target : IOcclusionCullTarget
    {
        public Target(float x, float z, params float[] heights)
        {
            SceneObject node = Scene.Create("target");
            node.Transform.Position = new Vector3(x, 100, z);
            CenterTransform = node.Transform;
            // Without heights there is a single view point at the centre; otherwise there is one
            // for each height above it.
            ViewPoints = [.. (heights.Length == 0 ? [0] : heights).Select(height => new VirtualTransform(node.Transform, new Vector3(0, height, 0)))];
        }

        public int CullingIndex { get; set; } = -1;
        public float NextCheckTime { get; set; }
        public IReadOnlyList<VirtualTransform> ViewPoints { get; }
        public int ProbeViewPointIndex => 0;
        public Transform CenterTransform { get; }
        public float BoundingRadius => 3;
        /// <summary>
        /// Stays null until the plugin has decided for the first time, so a target that was
        /// forgotten matches neither true nor false.
        /// </summary>
        public bool? IsVisible { get; private set; }
        public void ApplyVisibility(bool visible) => IsVisible = visible;
    }
}
