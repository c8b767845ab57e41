/*
 * Checks what a tank leaves behind: engine smoke, dust from the tracks and marks on the ground.
 * The first test drives a real tank and reads the pools, the particle systems and the mesh of the
 * marks, then destroys the tank and expects its pooled effects to be returned. The second adds
 * marks by hand to fill the mesh and reach the point where old ones are overwritten. Both measure
 * marks as groups of four corners, of which corners 0 and 2 lie at opposite ends.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Effects;

/// <summary>Traces of a driving tank.</summary>
public sealed class VehicleTraceTests
{
    [Fact]
    public void A_driving_tank_smokes_and_presses_its_tracks_into_the_ground()
    {
        using var field = new TestField();
        HeadlessGame game = field.Game;
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        VehicleInitSystem tank = field.Spawn("t34_85", isPlayer: true);
        game.RunUntil(() => Seen("EngineSmoke") > 0, atMostSeconds: 10);
        game.RunUntil(() => Seen("TrackSlip") > 0, atMostSeconds: 1);
        List<ParticleSystem> smoke = tank.Object.Collect<ParticleSystem>();
        game.RunUntil(() => smoke.Exists(static system => system.Count > 0), atMostSeconds: 5);

        // The plume swirls, but not at the lowest quality.
        BaseGraphicSetting graphics = CommonDataManager.Instance.GetBaseGraphic();
        // Each change is announced through the event and given a second to reach the particle
        // systems. Low must end without noise and middle with it.
        foreach (ELevelOption quality in (ELevelOption[])[ELevelOption.low, ELevelOption.middle])
        {
            graphics.vfxQuality = quality;
            BaseGraphicSetting.OnGraphicChanged.Invoke(graphics);
            game.Run(1);
            Assert.Equal(quality != ELevelOption.low, tank.Object.Collect<ParticleSystem>().Exists(static system => system.Loops && system.Motion.Noise is not null));
        }

        DynamicMesh marks = Assert.IsType<DynamicMesh>(Skidmarks.instance!.Object.Get<MeshRenderer>()!.Mesh);
        Assert.Equal(0, Length(marks));
        // Holds the starting point first and the distance driven after the loop.
        float way = tank.GetPosition().Z;
        // 300 steps of 0.02 make 6 seconds of driving.
        for (int i = 0; i < 300; i++)
        {
            tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            game.Run(0.02f);
        }

        way = tank.GetPosition().Z - way;
        Assert.True(way > 5, $"It drove {way} m.");
        // Two tracks draw about twice the way. The lower bound leaves room for stretches without
        // marks: after 10 m, 12 to 22 m of marks pass.
        Assert.InRange(Length(marks), way * 1.2f, way * 2.2f);
        // A mark longer than 2 m would join two places that the track did not connect.
        Assert.All(Enumerable.Range(0, marks.Positions.Length / 4), quad => Assert.InRange(Vector3.Distance(marks.Positions[quad * 4], marks.Positions[quad * 4 + 2]), 0, 2));

        tank.ManualDestroy();
        game.Run(1);
        Assert.Equal((0, 0), (Seen("EngineSmoke"), Seen("TrackSlip")));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void A_track_never_goes_on_from_the_mark_of_another()
    {
        using var field = new TestField();
        Skidmarks marks = Skidmarks.instance!;
        var mesh = (DynamicMesh)marks.Object.Get<MeshRenderer>()!.Mesh!;
        // -1 starts a new track, and the returned index is handed back to continue it.
        int resting = Add(0, 0, -1);
        resting = Add(0, 1, resting);

        // Another track follows until the oldest marks are overwritten.
        int other = -1;
        // One mark for each quad of the mesh uses up the whole capacity, so the slot that resting
        // points to now belongs to the track at X = 100.
        for (int i = 0; i < mesh.Positions.Length / 4; i++)
            other = Add(100, i, other);
        int next = Add(0, 2, resting);
        Add(0, 3, next);
        // A mark joined to the wrong track would span about 100 m in X, far beyond the limit of 1.
        Assert.All(Enumerable.Range(0, mesh.Positions.Length / 4), quad => Assert.InRange(MathF.Abs(mesh.Positions[quad * 4].X - mesh.Positions[quad * 4 + 2].X), 0, 1));

        int Add(float x, float z, int last) => marks.AddSkidMark(new Vector3(x, 0, z), Vector3.UnitY, 1, 0.5f, last);
    }

    /// <summary>
    /// A pool that does not exist yet counts as 0, so this can be polled before the first effect
    /// appears.
    /// </summary>
    private static int Seen(string name) => PoolManager.Catalog?.TryGet(name, out SpawnPool? pool) == true ? pool.ActiveCount : 0;

    /// <summary>Metres of marks on the ground.</summary>
    private static float Length(DynamicMesh marks)
    {
        // Quads not yet used have coinciding corners and add nothing.
        float length = 0;
        for (int corner = 0; corner < marks.Positions.Length; corner += 4)
            length += Vector3.Distance(marks.Positions[corner], marks.Positions[corner + 2]);
        return length;
    }
}
