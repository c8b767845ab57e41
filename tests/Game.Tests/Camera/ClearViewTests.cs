/*
 * Watches a tank's camera at up to twelve spots on a map and records the frames in which scenery
 * blocks or touches it. Places finds the spots with rays cast at random points; the test then
 * creates a tank on each, waits for its camera, runs six seconds of frames and destroys the tank.
 * Both draw from one generator with a fixed seed.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>The camera among the hills and houses of a real map.</summary>
public sealed class ClearViewTests
{
    /// <summary>Distance from the eye to the corners of the near plane.</summary>
    private const float Lens = 0.2f;

    [Fact]
    public void From_the_flight_to_a_fresh_tank_on_the_camera_touches_neither_ground_nor_houses()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode());
        InputDevices devices = field.Game.Host.Service<InputDevices>();
        AbstractBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        ModeAPI.AddBattlePlayer(player);
        var problems = new List<string>();
        var touched = new Collider[1];
        var hand = new Rand(9);

        // Collected before the first tank exists, so the draws for headings cannot shift the
        // choice of places.
        Vector3[] places = [.. Places(hand).Take(12)];
        Assert.NotEmpty(places);
        foreach (Vector3 place in places)
        {
            var tank = (VehicleInitSystem)player.CreateVehicle(Battlefield.AnyTank, place, Turn.Euler(0, hand.Range(0f, 360), 0))!;
            field.Game.RunUntil(() => player.IsAlive && tank.vehicleComponents.playerCamera is not null, atMostSeconds: 10);
            VehicleCameraPlugin view = tank.vehicleComponents.playerCamera!;
            for (int frame = 0; frame < 300; frame++)
            {
                if (view.ActiveMode != EPlayerCameraMode.Intro)
                    devices.Queue(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(40, 25 * MathF.Cos(frame / 12f)) });
                field.Game.Run(0.02f);
                Vector3 eye = view.CameraTransform.Position, pivot = view.GetCurrentTargetPosition(12);
                // The line finds scenery between tank and eye; the sphere finds a surface that the
                // near plane would cut although the line is free.
                if (Physics.Linecast(pivot, eye, SceneLayers.NonWaterEnvironmentMasks) || Physics.OverlapSphere(eye, Lens, touched, SceneLayers.NonWaterEnvironmentMasks) > 0)
                    problems.Add($"{view.ActiveMode} at {place}, looking {Turn.Angles(view.CameraTransform.Rotation)}");
            }

            tank.ManualDestroy();
            field.Game.Run(1);
        }

        Assert.Empty(problems);
    }

    /// <summary>Positions where a tank can drive, with a wall or a steep slope close by.</summary>
    private static IEnumerable<Vector3> Places(Rand chance)
    {
        // Take ends the search early; this bound only matters on a map with too few matches.
        for (int i = 0; i < 100_000; i++)
        {
            var above = new Vector3(chance.Range(-480f, 480), 500, chance.Range(-480f, 480));
            // A normal above 0.95 allows slopes up to about 18 degrees. No building may lie within
            // 5 units, yet a ray along X must meet something within 9, so the camera has an
            // obstacle to avoid.
            if (Physics.Raycast(above, -Vector3.UnitY, out RayHit ground, 1000, 1 << SceneLayers.TerrainLayer) && ground.Normal.Y > 0.95f &&
                Physics.OverlapSphere(ground.Point, 5, new Collider[1], 1 << SceneLayers.BuildingLayer) == 0 &&
                Physics.Raycast(ground.Point + Vector3.UnitY * 2.5f, Vector3.UnitX, out _, 9, SceneLayers.NonWaterEnvironmentMasks))
                yield return ground.Point + Vector3.UnitY * 0.5f;
        }
    }
}
