using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>The example map that comes with the game, as it is when a battle begins.</summary>
public sealed class GullHarbourTests
{
    private const string Map = "Gull Harbour";

    /// <summary>The places that its campaign leads to.</summary>
    private static readonly Vector3 Pass = new(9, 0, -62), Wood = new(45, 0, 20), Track = new(-215, 0, -62), Square = new(38, 0, 106), Shore = new(236, 0, 160);

    [Fact]
    public void Both_sides_start_on_even_ground_with_equal_ways_to_all_places()
    {
        const float steepest = 12, longestDetour = 1.15f;
        using var field = new Battlefield();
        field.Enter(new PlainMode(), Map);
        var means = new List<float>();
        foreach (TeamManager.Team team in (TeamManager.Team[])[TeamManager.Team.red, TeamManager.Team.blue])
        {
            SceneObject[] starts = PointManager.Instance.GetSpawnPoints(team);
            Assert.Equal(8, starts.Length);
            Assert.All(Enum.GetValues<ESpawnPointType>().Where(static type => type != ESpawnPointType.InAirport), type => Assert.True(PointManager.Instance.HasSpawnPoint(type, team), $"{team} {type}"));

            Vector3[] onGround = [.. starts.Where(static start => PointManager.Instance.GetSpawnPointTypes(start).Contains(ESpawnPointType.OnGround)).Select(static start => start.Transform.Position)];
            foreach (Vector3 start in onGround)
            {
                Assert.True(Physics.Raycast(start, -Vector3.UnitY, out RayHit ground, 5, SceneLayers.EnvironmentMasks), $"{start} is in the air.");
                Assert.True(ground.Point.Y > OceanManager.Instance.GetSeaLevel() + 0.5f && ground.Normal.Y > MathF.Cos(steepest * MathF.PI / 180), $"{start} is wet or steep.");
                Assert.All([Wood, Track, Square, Shore], place => Assert.True(float.IsFinite(LengthOfWay(start, place)), $"There is no way from {start} to {place}."));
            }

            Assert.All(starts.Except(starts.Where(static start => PointManager.Instance.GetSpawnPointTypes(start).Contains(ESpawnPointType.OnGround))), AssertAfloatOrAloft);
            means.Add(onGround.Average(static start => LengthOfWay(start, Pass)));
        }

        Assert.All(Enum.GetValues<ESpaceType>(), static space => Assert.True(PointManager.Instance.GetPatrolZones(space) is { Length: > 1 }, $"{space}"));
        Assert.All(PointManager.Instance.GetPatrolPoints(ESpaceType.OnWater), AssertAfloatOrAloft);
        Assert.True(means.Max() < means.Min() * longestDetour, $"Red has {means[0]:0} m to the pass, blue {means[1]:0} m.");
        Assert.Empty(field.Game.Errors);
    }

    private static void AssertAfloatOrAloft(SceneObject point)
    {
        const float draught = 3.5f;
        Assert.False(Physics.Raycast(point.Transform.Position, -Vector3.UnitY, out _, draught, SceneLayers.NonWaterEnvironmentMasks), $"{point.Transform.Position} is aground.");
    }

    private static float LengthOfWay(Vector3 from, Vector3 to)
    {
        const int walkable = 1 << NavArea.Walkable;
        var way = new NavPath();
        return NavMesh.SamplePosition(from, 5, walkable, out NavHit start) && NavMesh.SamplePosition(to, 30, walkable, out NavHit end)
            && NavMesh.CalculatePath(start.Position, end.Position, walkable, way) && way.Status == NavPathStatus.Complete
            ? way.Corners.Zip(way.Corners.Skip(1), Vector3.Distance).Sum() : float.PositiveInfinity;
    }
}
