/*
 * Sends path requests through PathBatchSystem on a real map and judges the ways that come back.
 * Ask registers a Driver and submits its first wish; running the game then lets the system search
 * and answer through the driver's buffer and result methods. The tests read the way, the
 * destination and the number of answers from the driver. The battlefield has to be entered before
 * places are collected or wishes submitted, since the points and the mesh are read from global
 * instances.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Xunit;

namespace Vantrel.Tests.AI;

/// <summary>Paths on a real map.</summary>
public sealed class WayTests : IDisposable
{
    /// <summary>
    /// A mask with one bit per area kind, so ~Ground stands for the other kinds, water among them.
    /// </summary>
    private const int Ground = 1 << NavArea.Walkable;

    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Every_place_of_the_map_can_be_reached_from_every_other()
    {
        _field.Enter(new PlainMode());
        Vector3[] places = [.. ImportantPlaces()];
        // Ordered pairs, so both directions are asked for: 5 different places give 5 * 4 = 20
        // drivers. Places are compared by position, and two that coincide form no pair.
        Driver[] drivers = [.. from start in places from goal in places where start != goal select Ask(start, goal)];
        _field.Game.Run(0.5f);

        Assert.All(drivers, driver =>
        {
            Assert.NotEmpty(driver.Way);
            Assert.True(FlatDistance(driver.Way[^1], driver.Goal) < 10, $"{driver} ends at {driver.Way[^1]}.");
            // Zip pairs each point with its successor, and Skip(1) then drops the first stretch,
            // the one that leaves the start. A way A, B, C, D is thus checked on B-C and C-D only.
            Assert.True(driver.Way.Zip(driver.Way.Skip(1)).Skip(1).All(static stretch => IsFree(stretch.First, stretch.Second)), $"{driver} comes too close to a wall.");
        });
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Who_stands_on_a_steep_bank_or_under_a_bridge_sets_out_over_land()
    {
        _field.Enter(new PlainMode());
        (NavMeshGraph ways, Vector3 goal) = (NavMeshGraph.Instance!, PointManager.Instance.GetTeamAPoints()[0].Transform.Position);
        // Scans the ground in steps of 4, X from -400 to 396 and Z from -200 to 196. A place
        // counts if it is dry but off the mesh, has water as its nearest triangle within 10, and
        // has land within 18 that lies less than 6 higher or lower. The nearest triangle alone
        // would lead such a driver into the water.
        Vector3[] bank =
        [
            .. from x in Enumerable.Range(-100, 200) from z in Enumerable.Range(-50, 100)
               let place = CommanderSteps.Ground(new Vector3(x * 4, 0, z * 4))
               where place.Y > ways.WaterLevel + 0.5f && !ways.IsOnMesh(place) &&
                   ways.FindNearestTriangle(place, 10) is >= 0 and int nearest && ways.Areas[nearest] == NavArea.Water &&
                   ways.FindNearestTriangle(place, 18, areaMask: Ground) is >= 0 and int land && MathF.Abs(ways.Centroids[land].Y - place.Y) < 6
               select place
        ];
        Assert.NotEmpty(bank);
        Driver[] drivers = [.. bank.Select(place => Ask(place, goal))];
        _field.Game.Run(0.5f);
        // The first point is left out; from the second on, the way must avoid ground that the mask
        // does not allow.
        Assert.All(drivers, driver => Assert.DoesNotContain(driver.Way.Skip(1), place => ways.IsBadGround(place, Ground)));

        // Walkable triangles whose centre also has mesh of another kind, as a bridge has above a
        // river.
        Vector3[] decks = [.. ways.Centroids.Where((place, triangle) => ways.Areas[triangle] == NavArea.Walkable && IsOverWater(place))];
        Assert.NotEmpty(decks);
        // The search starts from the ground at the deck's X and Z, and the triangle found must not
        // lie over or under water itself.
        Assert.DoesNotContain(decks, deck => IsOverWater(ways.Centroids[ways.FindRecoveryTriangle(CommanderSteps.Ground(deck), Ground)]));

        bool IsOverWater(Vector3 place) => ways.IsOnMesh(place, ~Ground);
    }

    [Fact]
    public void Each_driver_keeps_to_roads_of_its_own()
    {
        _field.Enter(new PlainMode());
        Vector3 start = PointManager.Instance.GetTeamAPoints()[0].Transform.Position, goal = PointManager.Instance.GetTeamBPoints()[0].Transform.Position;
        // Seeds run 0, 1, 2, 3, 0, 1, 2, 3, so drivers i and i + 4 share one. Equal seeds must
        // give equal ways, and seeds 1 to 3 must differ from seed 0.
        Driver[] drivers = [.. Enumerable.Range(0, 8).Select(seed => Ask(start, goal, (uint)seed % 4))];
        _field.Game.Run(0.5f);

        Assert.All(drivers.Take(4).Zip(drivers.Skip(4)), static twins => Assert.Equal(twins.First.Way, twins.Second.Way));
        Assert.All(drivers[1..4], driver => Assert.NotEqual(drivers[0].Way, driver.Way));
    }

    [Fact]
    public void Only_the_last_wish_counts_and_who_is_gone_hears_nothing()
    {
        _field.Enter(new PlainMode());
        Vector3[] places = [.. ImportantPlaces()];
        Driver fickle = Ask(places[0], places[^1]), gone = Ask(places[0], places[1]);
        // Replaces the wish that Ask submitted for the same driver, before the game has run and
        // answered it.
        PathBatchSystem.Instance.Submit(fickle, places[2], PathProfile.MediumTank, Ground, 0, urgent: true);
        // Stops in the middle of a search, so that the driver below is removed while its request
        // is under way.
        _field.Game.RunUntil(() => PathBatchSystem.Instance.IsSearching, atMostSeconds: 1);
        PathBatchSystem.Instance.UnRegisterComponent(gone);
        _field.Game.Run(0.5f);
        Assert.Equal((1, places[2], 0), (fickle.Answers, fickle.Destination, gone.Answers));
        Assert.False(PathBatchSystem.Instance.Submit(gone, places[1], PathProfile.MediumTank, Ground, 0, urgent: true));

        // A unit that still has a path to follow waits for the next batch, a second after the last.
        PathBatchSystem.Instance.Submit(fickle, places[3], PathProfile.MediumTank, Ground, 0, urgent: false);
        // The last batch was up to half a second ago, so 0.3 s more stays within the pause of one
        // second, and the following 0.5 s goes beyond it.
        _field.Game.Run(0.3f);
        Assert.Equal(1, fickle.Answers);
        _field.Game.Run(0.5f);
        Assert.Equal(2, fickle.Answers);
    }

    private static IEnumerable<Vector3> ImportantPlaces() =>
    [
        .. PointManager.Instance.GetAllSpawnZones(ESpawnPointType.OnGround).SelectMany(zone => zone.Points).Concat(PointManager.Instance.GetPatrolPoints(ESpaceType.OnGround))
            .Select(static point => point.Transform.Position),
        .. ConfigAPI.GetCaptureZoneConfigs().Where(static config => config.mapGuid == "river-valley").SelectMany(static config => config.captureZones).Select(static zone => zone.zoneCapturePoint.position)
    ];

    /// <summary>
    /// Registration comes before Submit, which refuses a driver that is not registered. The wish is
    /// urgent, so half a second of game time is enough for the answer.
    /// </summary>
    private static Driver Ask(Vector3 start, Vector3 goal, uint seed = 7)
    {
        var driver = new Driver { CurrentPosition = start, Goal = goal };
        PathBatchSystem.Instance.RegisterComponent(driver);
        Assert.True(PathBatchSystem.Instance.Submit(driver, goal, PathProfile.MediumTank, Ground, seed, urgent: true));
        return driver;
    }

    /// <summary>
    /// Whether a tank can drive straight from one position to another. The mesh ends four metres before a wall, so a tank also fits through a
    /// little beside the mesh.
    /// </summary>
    private static bool IsFree(Vector3 from, Vector3 to)
    {
        const int looks = 8;
        // Looks at 0/8 to 7/8 of the stretch; its end is the start of the next one. On a stretch
        // of 16 m that is a look every 2 m, each needing a triangle within 1.5.
        return Enumerable.Range(0, looks).All(i => NavMeshGraph.Instance!.FindNearestTriangle(Vector3.Lerp(from, to, (float)i / looks), maxDistance: 1.5f) >= 0);
    }

    private static float FlatDistance(Vector3 a, Vector3 b) => Vector2.Distance(new Vector2(a.X, a.Z), new Vector2(b.X, b.Z));

    private sealed class Driver : IPathRequester
    {
        public int PathSlot { get; set; } = -1;
        public Vector3 CurrentPosition { get; init; }
        public Vector3 Goal { get; init; }
        public Vector3 Destination { get; private set; }
        public Vector3[] Way { get; private set; } = [];
        public int Answers { get; private set; }

        /// <summary>
        /// The driver keeps the very array it hands out, so what is written there shows up in Way
        /// without a copy. A new array for each call leaves ways read earlier untouched.
        /// </summary>
        public Vector3[] AcquirePathBuffer(int count) => Way = new Vector3[count];

        /// <summary>
        /// The count can be ignored, because the buffer was made with exactly the length asked for.
        /// Counting the calls reveals answers to wishes that were replaced or withdrawn.
        /// </summary>
        public void ApplyPathResult(Vector3 destination, int count) => (Destination, Answers) = (destination, Answers + 1);

        public override string ToString() => $"The way from {CurrentPosition} to {Goal}";
    }
}
