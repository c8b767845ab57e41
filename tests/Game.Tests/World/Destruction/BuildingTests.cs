/*
 * Tests how a single building collapses, takes shell hits and reacts to a destruction reported by
 * a server. Build assembles one from empty scene objects and an animator with short clips, so no
 * map or model is needed. The tests then call the building or the client module directly, run the
 * game for a moment where an animation has to start, and read the state, the rotation and the
 * active parts.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Destruction;

/// <summary>Single buildings, assembled as on a map.</summary>
public sealed class BuildingTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, static () => { });

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Speed 10 is the lowest that gives the fast collapse; 9.9 still gives the natural one. A push
    /// of (1, -1) in X and Z plays the reverse clip, and the building faces the opposite way, (-1,
    /// 1), which is -45 degrees. The Y part is ignored, so a push straight down leaves the facing
    /// at 0.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 1, 9.9f, "NatureCollapse", 45), InlineData(1, 0, 1, 10, "FastCollapse", 45), InlineData(1, -5, -1, 3, "ReverseNatureCollapse", -45)]
    [InlineData(0, -5, 0, 20, "FastCollapse", 0), InlineData(0, 0, 0, 0, "NatureCollapse", 0)]
    public void It_falls_the_way_that_it_is_pushed_and_stays_upright_on_its_foot(float x, float y, float z, float speed, string state, float facing)
    {
        Building pole = Build(BuildingDestroyType.ByCollapseAnimator);
        pole.PlayCollapseAnim(new Vector3(x, y, z), speed);
        _game.Run(0.1f);
        Assert.Equal(state, pole.CollapseAnimation!.GetState().Name);
        Assert.Equal(new Vector3(0, facing, 0), Vector3.Round(Turn.Angles(pole.Transform.Rotation)));
        Assert.False(pole.CollisionTrigger!.Active);
        _game.Run(10);
        // The clips last one second, so after ten the animator must have been switched off.
        Assert.False(pole.CollapseAnimation.Enabled);
    }

    [Theory]
    [InlineData(BuildingDestroyType.ByModelReplace, true), InlineData(BuildingDestroyType.Static, false)]
    [InlineData(BuildingDestroyType.ByPhysics, false), InlineData(BuildingDestroyType.ByCollapseAnimator, false)]
    public void Shells_fell_only_what_leaves_a_ruin_and_only_with_its_last_point(BuildingDestroyType type, bool falls)
    {
        Building house = Build(type);
        // The building has 100 points. A hit of 99 leaves one, and the models must not have
        // changed yet.
        house.ApplyAmmoHit(99);
        Assert.Equal((true, false), (house.MainModel!.Active, house.DestroyedModel!.Active));
        house.ApplyAmmoHit(1);
        Assert.Equal((falls, !falls, falls), (house.isDestroyed, house.MainModel.Active, house.DestroyedModel.Active));
    }

    [Fact]
    public void A_server_names_a_building_by_its_exact_place()
    {
        Building house = Build(BuildingDestroyType.ByModelReplace), pole = Build(BuildingDestroyType.ByCollapseAnimator);
        (pole.Transform.Position, pole.isMasterServerObject) = (Vector3.UnitX, true);
        var module = new ClientBuildingManagerModule();
        // This place is 0.001 off and must bring nothing down. The next one matches the pole
        // exactly.
        module.onServerBuildingDestroyed(new Vector3(0.001f, 0, 0), Vector3.UnitZ);
        module.onServerBuildingDestroyed(Vector3.UnitX, Vector3.UnitZ);
        _game.Run(0.1f);
        Assert.Equal((false, "FastCollapse"), (house.isDestroyed, pole.CollapseAnimation!.GetState().Name));
    }

    private static Building Build(BuildingDestroyType type)
    {
        SceneObject root = Scene.Create("building"), parts = Scene.Create("parts", root.Transform);
        // The building is handed no references to these three objects, so their names have to
        // match what it looks for.
        foreach (string name in (string[])["MainModel", "DestroyedModel", "CollisionTrigger"])
            Scene.Create(name, parts.Transform);

        string[] states = ["NatureCollapse", "FastCollapse", "ReverseNatureCollapse", "ReverseFastCollapse"];
        var falls = new AnimatorController { Layers = [new AnimatorLayer { States = [.. states.Select(static name => new AnimatorState { Name = name, Clip = new AnimationClip(name, 1) })] }] };
        Animator animator = parts.Add<Animator>(animator => animator.Controller = falls);
        // Sets the values within Add, with the 100 points that the shell test counts on.
        return root.Add<Building>(building => (building.DestroyType, building.Health, building.CollapseAnimation) = (type, 100, animator));
    }
}
