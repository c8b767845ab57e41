/*
 * Checks ray queries against scenes the tests build themselves. The larger tests fill a scene with
 * random colliders, change it, then fire random rays through Physics and through a BruteForceScene
 * made from the same collider list, and Compare demands the same hits from both. Each such test
 * counts the rays that could really be compared and fails if too few were. The smaller tests set
 * up one awkward case and check known numbers. Whether a test calls QueryScene.Sync between a
 * change and a ray is part of what it checks, so adding or dropping such a call changes its
 * meaning.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class QueriesTests : IDisposable
{
    /// <summary>
    /// Layer numbers, not masks: a query needs 1 &lt;&lt; Plates. They have to stay within 0 to 31
    /// to fit the int mask.
    /// </summary>
    private const int Ground = 10;
    private const int Plates = 12;
    private const int Walls = 16;
    /// <summary>
    /// All 32 bits set, so a query with this mask leaves out no layer.
    /// </summary>
    private const int Everything = ~0;

    /// <summary>
    /// xUnit makes a new instance of the class for every test case, so each one starts with an
    /// empty host of its own and Dispose ends it before the next begins.
    /// </summary>
    private readonly SceneHost _host = new(new StepClock());
    /// <summary>
    /// The fixed seed makes a failure repeatable. Scenes and rays draw from this one sequence, so
    /// adding, removing or reordering a draw changes everything that follows it in that test.
    /// </summary>
    private readonly Rand _rand = new(5);

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Rays_find_what_a_plain_loop_finds()
    {
        List<Collider> colliders = BuildTown();
        _host.Service<QueryScene>().Sync();
        BruteForceScene plain = BruteForceScene.Of(colliders);

        int compared = 0;
        for (int i = 0; i < 3000; i++)
        {
            // The divisors 5, 2 and 3 share no factor, so each run of 30 rays goes through all
            // eight combinations of mask, multiple faces and back faces.
            var query = new QueryParameters { LayerMask = i % 5 == 0 ? 1 << Plates : Everything, HitMultipleFaces = i % 2 == 0, HitBackFaces = i % 3 == 0 };
            compared += Compare(plain, Place(), Direction(), _rand.Range(1f, 80f), query);
        }

        // Compare returns 0 for rays it can't judge. Without this floor the test would also pass
        // if nearly all rays were skipped.
        Assert.True(compared > 2000, $"Only {compared} rays were clear enough to compare.");
    }

    [Theory, InlineData(1e30f), InlineData(float.MaxValue)]
    public void What_lies_beyond_all_reckoning_hides_nothing_else(float far)
    {
        // Positions such as 2 * float.MaxValue overflow to infinity, while 1e30 stays finite but
        // overflows once squared. Both kinds of number must be survived by whatever encloses or
        // sorts the colliders.
        for (int i = 0; i < 40; i++)
            Scene.Create("far").Add<BoxCollider>().Transform.Position = new Vector3(i % 2 * far, -far, i % 3 * far);
        var near = Scene.Create("near").Add<BoxCollider>();
        // The near box is created last and no Sync is called, so the ray has to find it among the
        // far ones straight away.
        Assert.True(Physics.Raycast(Vector3.UnitY * 5, -Vector3.UnitY, out RayHit hit, 10, Everything));
        Assert.Equal(near, hit.Collider);
    }

    [Fact]
    public void Colliders_wake_where_their_objects_stand_now_and_sleepers_are_not_met()
    {
        List<Collider> colliders = BuildTown();
        List<Collider> plates = colliders.FindAll(c => c.Object.Layer == Plates);
        // Plates are children of their vehicle, so the root of each plate is the vehicle; Distinct
        // reduces the plates to one entry per vehicle.
        SceneObject[] vehicles = [.. plates.Select(p => p.Transform.Root.Object).Distinct()];
        _host.Service<QueryScene>().Sync();
        // Everything was synced while awake, so from here on the plates are known at poses that
        // the rounds below make stale.
        foreach (Collider plate in plates)
            plate.Enabled = false;

        var hits = new RayHit[32];
        int compared = 0;
        for (int round = 0; round < 400; round++)
        {
            // Move and turn a vehicle without a sync afterwards, as happens between two steps.
            SceneObject vehicle = vehicles[round % vehicles.Length];
            vehicle.Transform.SetPose(vehicle.Transform.Position + _rand.InSphere(), Turn.Euler(0, _rand.Range(0f, 360f), 0));
            List<Collider> own = plates.FindAll(p => p.Transform.Root.Object == vehicle);
            // Two ways of waking are covered: even rounds enable the plates under an active
            // vehicle, odd rounds enable them under an inactive one and then activate it.
            if (round % 2 == 0)
                own.ForEach(p => p.Enabled = true);
            else
                Switch(vehicle, true);

            // Built after the move and the waking, so the expected hits come from where the plates
            // stand now.
            BruteForceScene plain = BruteForceScene.Of(own);
            var query = new QueryParameters { LayerMask = 1 << Plates, HitMultipleFaces = true, HitBackFaces = true };
            for (int i = 0; i < 5; i++)
            {
                Vector3 dir = Direction();
                // Starting 20 back along a ray of 40 puts the middle of the ray close to the
                // vehicle, so most of the effort goes into rays that can meet its plates.
                compared += Compare(plain, vehicle.Transform.Position + _rand.InSphere() - dir * 20, dir, 40, query);
            }

            if (round % 2 == 0)
                own.ForEach(p => p.Enabled = false);
            else
                Switch(vehicle, false);
            // The mask leaves out ground and houses, and the plates of all vehicles are disabled
            // at this point, so any hit would come from a sleeping plate.
            Assert.Equal(0, Physics.RaycastAll(vehicle.Transform.Position - Vector3.UnitX * 20, Vector3.UnitX, hits, 40, query));
        }

        Assert.True(compared > 1000, $"Only {compared} rays were clear enough to compare.");

        // Enables the plates while their vehicle is inactive, or disables them.
        void Switch(SceneObject vehicle, bool isOn)
        {
            if (isOn)
                vehicle.Active = false;
            foreach (Collider plate in plates.Where(p => p.Transform.Root.Object == vehicle))
                plate.Enabled = isOn;
            // Activating comes last, so on waking the plates are already enabled when their
            // vehicle becomes active. When disabling, the vehicle is active already and this
            // changes nothing.
            vehicle.Active = true;
        }
    }

    [Fact]
    public void Plates_are_met_where_turrets_have_turned_and_vehicles_driven()
    {
        var colliders = new List<Collider>();
        SceneObject[] vehicles = [.. Enumerable.Range(0, 4).Select(_ => Scene.Create("vehicle"))];
        var turrets = new List<SceneObject>();
        foreach (SceneObject vehicle in vehicles)
        {
            vehicle.Transform.Position = _rand.InSphere() * 8;
            vehicle.Add<RigidBody>(static body => body.IsKinematic = true);
            SceneObject turret = Scene.Create("turret", vehicle.Transform), gun = Scene.Create("gun", turret.Transform);
            turrets.Add(turret);
            // Five plates per vehicle at three depths: two on the vehicle, two on the turret, one
            // on the gun. A turret that turns must carry three of them along and leave two behind.
            foreach (SceneObject carrier in (SceneObject[])[vehicle, vehicle, turret, turret, gun])
            {
                // Each plate gets a holder object of its own, so that case 5 of Change can scale
                // one plate through its parent without touching the turret or vehicle.
                SceneObject plate = Scene.Create("plate", Scene.Create("plates", carrier.Transform).Transform);
                plate.Layer = Plates;
                plate.Transform.SetLocalPose(_rand.InSphere() * 2, Turn.Euler(_rand.InSphere() * 180));
                colliders.Add(plate.Add<MeshCollider>(m => m.Mesh = RandomMesh(6)));
            }
        }

        int compared = 0;
        for (int round = 0; round < 600; round++)
        {
            // Up to four changes, without any query in between.
            for (int changes = round % 4; changes >= 0; changes--)
                Change(_rand.Pick(vehicles), _rand.Pick(turrets), _rand.Pick(colliders));
            _host.Service<QueryScene>().Sync();
            // Every third round is synced but not checked, so its changes must survive the next
            // round's changes and sync before a ray tests them.
            if (round % 3 == 0)
                continue;

            // The list keeps disabled plates too, so both sides have to leave those out for the
            // hit counts to agree.
            BruteForceScene plain = BruteForceScene.Of(colliders);
            var query = new QueryParameters { LayerMask = 1 << Plates, HitMultipleFaces = true, HitBackFaces = true };
            for (int i = 0; i < 5; i++)
            {
                Vector3 dir = Direction();
                compared += Compare(plain, _rand.Pick(colliders).Transform.Position + _rand.InSphere() - dir * 20, dir, 40, query);
            }
        }

        Assert.True(compared > 1000, $"Only {compared} rays were clear enough to compare.");

        // Makes one random change out of eight equally weighted draws; vehicle poses and turret
        // turns take two draws each and so come up twice as often.
        void Change(SceneObject vehicle, SceneObject turret, Collider plate)
        {
            switch (_rand.Range(0, 8))
            {
                case 0 or 1:
                    vehicle.Transform.SetPose(_rand.InSphere() * 8, Turn.Euler(_rand.InSphere() * 180));
                    break;
                case 2 or 3:
                    turret.Transform.LocalRotation = Turn.Euler(0, _rand.Range(0f, 360f), 0);
                    break;
                case 4:
                    // The picked vehicle may be another one than the turret rides on now, so its
                    // plates can change owner, with or without a jump in world pose.
                    turret.Transform.SetParent(vehicle.Transform, keepWorldPose: _rand.Chance(0.5f));
                    break;
                case 5:
                    plate.Transform.Parent!.LocalScale = new Vector3(_rand.Range(0.5f, 1.5f));
                    break;
                case 6:
                    plate.Enabled = !plate.Enabled;
                    break;
                // The turret is thrown off, moves by itself, and is put back later.
                case 7 when turret.Get<RigidBody>() is { } body:
                    body.Remove();
                    break;
                case 7:
                    turret.Add<RigidBody>(static body => body.IsKinematic = true);
                    break;
            }
        }
    }

    [Fact]
    public void Colliders_that_come_and_go_are_met_at_once_without_any_sync()
    {
        var colliders = new List<Collider>();
        int compared = 0;
        for (int round = 0; round < 600; round++)
        {
            // The chance of 0.6 makes the scene grow slowly while colliders still vanish often. An
            // empty list forces an addition, since there would be nothing to pick for removal.
            if (_rand.Chance(0.6f) || colliders.Count == 0)
            {
                SceneObject thing = Scene.Create("thing");
                thing.Transform.SetPose(Place(), Turn.Euler(_rand.InSphere() * 180));
                colliders.Add(thing.Add<BoxCollider>(b => b.Size = new Vector3(_rand.Range(1f, 9f))));
            }
            else
            {
                Collider gone = _rand.Pick(colliders);
                colliders.Remove(gone);
                // Destroyed at once rather than later, because the comparison below already
                // expects the collider to be gone.
                gone.Object.DestroyNow();
            }

            // Syncs only in rounds 199, 399 and 599. Later rounds then mix colliders that have
            // been through a sync with ones that have not, and destroy both kinds.
            if (round % 200 == 199)
                _host.Service<QueryScene>().Sync();
            compared += Compare(BruteForceScene.Of(colliders), Place(), Direction(), 80, new QueryParameters { LayerMask = Everything, HitMultipleFaces = true, HitBackFaces = true });
        }

        Assert.True(compared > 400, $"Only {compared} rays were clear enough to compare.");
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1000)]
    [InlineData(4000)]
    public void No_shot_slips_through_the_seams_of_a_hull(float offset)
    {
        // Every sheet has a pivot of its own, so that its corners round differently from its neighbours'.
        SceneObject hull = Scene.Create("hull");
        // Large offsets make floats coarser: near 4000 neighbouring values lie about 0.00024
        // apart, so corners shared by two sheets can land on slightly different world points.
        hull.Transform.SetPose(new Vector3(offset + 0.123f, 37.7f, offset * 0.7f + 0.456f), Turn.Euler(5, 40, 3));
        var size = new Vector3(1.7f, 0.7f, 3.3f);
        const int Rows = 4;
        for (int i = 0; i < Rows * Rows; i++)
        {
            // Splits the square from -1 to 1 into 4 by 4 cells, with i / Rows as whole division.
            // For i = 6 this gives (2, 1) * 2 / 4 - 1 = (0, -0.5), and the cell ends at (0.5, 0).
            var from = new Vector2(i % Rows, i / Rows) * 2 / Rows - Vector2.One;
            Vector2 to = from + new Vector2(2f / Rows);
            AddSheet(hull, [new(from.X, 1, from.Y), new(from.X, 1, to.Y), new(to.X, 1, to.Y), new(to.X, 1, from.Y)], size);
            // The corners run the other way round than on the upper sheet, so that by the
            // right-hand rule the upper sheets face up and the lower ones down, both out of the
            // hull.
            AddSheet(hull, [new(from.X, -1, from.Y), new(to.X, -1, from.Y), new(to.X, -1, to.Y), new(from.X, -1, to.Y)], size);
        }

        _host.Service<QueryScene>().Sync();
        var hits = new RayHit[16];
        var query = new QueryParameters { LayerMask = Everything, HitMultipleFaces = true, HitBackFaces = true };
        for (int i = 0; i < 50_000; i++)
        {
            // Picks a point on an inner seam of the upper side: 1, 2 and 3 give z = -0.5, 0 and
            // 0.5. Keeping x within 0.9 leaves room for the slant, so the shot still leaves
            // through the lower side and not past its edge.
            var seam = new Vector3(_rand.Range(-0.9f, 0.9f), 1, (_rand.Range(0, Rows - 1) + 1) * 2f / Rows - 1);
            Vector3 at = hull.Transform.ToWorld(seam * size);
            Vector3 dir = hull.Transform.DirectionToWorld(Vector3.Normalize(new Vector3(_rand.Range(-0.1f, 0.1f), -1, _rand.Range(-0.1f, 0.1f))));
            int count = Physics.RaycastAll(at - dir * 8, dir, hits, 30, query);
            // The shot starts 8 before the seam, so the upper side is met at about 8. The lower
            // side lies 1.4 deeper, at 9.4 or more, so 8.01 parts the two even with rounding.
            int goingIn = hits.AsSpan(0, count).ToArray().Count(h => h.Distance < 8.01f);
            Assert.True(goingIn > 0, $"Shot {i} at {seam} met no plate going in.");
            Assert.True(count > goingIn, $"Shot {i} at {seam} met no plate going out.");
        }
    }

    [Fact]
    public void A_shot_at_the_diagonal_of_a_plate_counts_it_once()
    {
        // AddSheet splits the plate into triangles 0, 1, 2 and 0, 2, 3. Their shared edge runs
        // from (-1, 0, -1) to (1, 0, 1), which is where x equals z.
        SceneObject plate = AddSheet(Scene.Create("hull"), [new(-1, 0, -1), new(-1, 0, 1), new(1, 0, 1), new(1, 0, -1)], Vector3.One);
        _host.Service<QueryScene>().Sync();
        var hits = new RayHit[8];
        for (int i = 0; i < 10_000; i++)
        {
            float along = _rand.Range(-0.9f, 0.9f);
            Vector3 dir = Vector3.Normalize(new Vector3(_rand.Range(-0.5f, 0.5f), -1, _rand.Range(-0.5f, 0.5f)));
            Vector3 at = plate.Transform.Parent!.ToWorld(new Vector3(along, 0, along));
            // Zero would mean the shot slipped between the two triangles, and two that it counted
            // both.
            Assert.Equal(1, Physics.RaycastAll(at - dir * 5, dir, hits, 10, new QueryParameters { LayerMask = Everything, HitMultipleFaces = true, HitBackFaces = true }));
        }
    }

    [Fact]
    public void A_batch_gives_the_same_hits_as_single_rays()
    {
        BuildTown();
        var rays = new RayCommand[1000];
        for (int i = 0; i < rays.Length; i++)
        {
            // Ray 7 gets a zero direction to see that a ray without a way to go hits nothing and
            // doesn't upset its neighbours in the batch.
            rays[i] = new RayCommand
            {
                Origin = Place(),
                Direction = i == 7 ? Vector3.Zero : Direction(),
                Distance = 60,
                Query = new QueryParameters { LayerMask = Everything, HitMultipleFaces = true, HitBackFaces = i % 2 == 0 }
            };
        }

        // Each ray owns four slots in a row, so the hits of ray i start at i * 4; those of ray 7
        // start at 28.
        var batch = new RayHit[rays.Length * 4];
        Jobs.Complete(Physics.ScheduleRays(rays, batch, 4, 16));

        var single = new RayHit[4];
        for (int i = 0; i < rays.Length; i++)
        {
            int count = Physics.RaycastAll(rays[i].Origin, rays[i].Direction, single, 60, rays[i].Query);
            Assert.Equal(single[..count], batch[(i * 4)..(i * 4 + count)]);
            // A ray with fewer than four hits must end its slots with ColliderId 0, as that is how
            // a reader of the batch knows where to stop.
            Assert.True(count == 4 || batch[i * 4 + count].ColliderId == 0);
        }

        // The loop only shows that batch and single rays agree. This makes sure they don't agree
        // on a false hit for the zero direction.
        Assert.Equal(0, batch[7 * 4].ColliderId);
    }

    [Fact]
    public void A_crater_and_a_hole_are_met_at_once_and_reported_to_what_rests_there()
    {
        // 40 cells have 41 corners along each side, so heights are indexed by rows of 41 and holes
        // by rows of 40. With cells 2 wide, corner 16 lies at world 32 and hole cell 30 spans 60
        // to 62.
        var heights = new float[41 * 41];
        var holes = new bool[40 * 40];
        var field = new HeightField(40, 40, 2, heights, holes);
        var ground = Scene.Create("ground").Add<TerrainCollider>(t => t.Field = field);
        QueryScene queries = _host.Service<QueryScene>();
        queries.Sync();
        var changed = new List<Bounds>();
        queries.GroundChanged += changed.Add;

        heights[16 * 41 + 16] = -3;
        // The field shares the arrays written here, and the collider is told which corners
        // changed. Cell 30 lies between corners 30 and 31, hence both are named in the second
        // call.
        ground.HeightsChanged(16, 16, 16, 16);
        holes[30 * 40 + 30] = true;
        ground.HeightsChanged(30, 30, 31, 31);

        Assert.Equal(-3, HeightAt(32, 32), 0.001f);
        // Halfway between corner 15 at height 0 and corner 16 at -3, so -1.5.
        Assert.Equal(-1.5f, HeightAt(31, 32), 0.001f);
        Assert.Equal(0, HeightAt(70, 10), 0.001f);
        Assert.True(float.IsNaN(HeightAt(61, 61)));
        // Fired from inside the crater, without a sync since the change. The far slope rises from
        // -3 at x = 32 to 0 at x = 34, so it reaches -1 at 32 + 2 / 1.5 = 33.333.
        Assert.True(Physics.Raycast(new Vector3(31.5f, -1, 32), Vector3.UnitX, out RayHit wall, 10, Everything));
        Assert.Equal(33.333f, wall.Point.X, 0.001f);
        // The notice about changed ground is only required by the end of this sync, while the rays
        // above had to see the change before it.
        queries.Sync();
        Assert.Contains(changed, b => b.Contains(new Vector3(32, -3, 32)));

        static float HeightAt(float x, float z) =>
            Physics.Raycast(new Vector3(x, 10, z), -Vector3.UnitY, out RayHit hit, 50, Everything) ? hit.Point.Y : float.NaN;
    }

    [Fact]
    public void A_collider_without_a_place_does_not_blind_the_others()
    {
        Scene.Create("wall").Add<BoxCollider>();
        SceneObject lost = Scene.Create("lost");
        lost.Add<BoxCollider>();
        // Broken in two ways: one corner is NaN, and index 9 points past the three corners. The
        // NaN position below then spoils the box on the same object as well.
        lost.Add<MeshCollider>(m => m.Mesh = new Mesh([new(0, 0, 0), new(float.NaN, 0, 0), new(1, 0, 0)], [0, 1, 2, 0, 2, 9]));
        lost.Transform.Position = new Vector3(float.NaN);
        _host.Service<QueryScene>().Sync();

        Assert.True(Physics.Raycast(new Vector3(0, 5, 0), -Vector3.UnitY, out RayHit hit, 10, Everything));
        // The wall box reaches up to 0.5, so a ray from 5 meets it after 4.5.
        Assert.Equal(4.5f, hit.Distance, 0.001f);
        Assert.Equal("wall", hit.Collider!.Name);
    }

    [Fact]
    public void A_ball_that_is_scaled_to_nothing_does_not_hide_the_plates_beside_it()
    {
        SceneObject hull = Scene.Create("hull");
        hull.Add<RigidBody>(b => b.IsKinematic = true);
        for (int i = 0; i < 3; i++)
        {
            SceneObject plate = Scene.Create("plate", hull.Transform);
            plate.Add<BoxCollider>();
            plate.Transform.LocalPosition = new Vector3(2 * i, 0, 0);
        }

        SceneObject ball = Scene.Create("ball", hull.Transform);
        ball.Add<SphereCollider>();
        // A scale of 0 on one axis leaves the ball with a transform that has no inverse, while it
        // shares a body with three sound plates.
        ball.Transform.LocalScale = new Vector3(0, 1, 1);
        var queries = _host.Service<QueryScene>();
        queries.Sync();
        // The first sync takes in the shape at rest, and the second has to carry it along with the
        // body. The plates then stand at x = 20, 22 and 24, and the ray goes for the middle one.
        hull.Transform.Position = new Vector3(20, 0, 0);
        queries.Sync();

        Assert.True(Physics.Raycast(new Vector3(22, 5, 0), -Vector3.UnitY, out RayHit hit, 10, Everything));
        Assert.Equal("plate", hit.Collider!.Name);
    }

    [Fact]
    public void A_collider_belongs_to_the_nearest_body_above_wherever_it_is_hung()
    {
        SceneObject hull = Scene.Create("hull");
        var body = hull.Add<RigidBody>(b => b.IsKinematic = true);
        SceneObject turret = Scene.Create("turret", hull.Transform);
        var plate = Scene.Create("plate", turret.Transform).Add<BoxCollider>();
        Assert.Same(body, plate.AttachedBody);

        // A body on the turret is nearer to the plate than the one on the hull, so it takes over
        // until it is removed.
        var thrown = turret.Add<RigidBody>(b => b.IsKinematic = true);
        Assert.Same(thrown, plate.AttachedBody);
        thrown.Remove();
        Assert.Same(body, plate.AttachedBody);
        turret.Transform.SetParent(null);
        Assert.Null(plate.AttachedBody);

        // Now the plate is part of the static scene.
        var near = new List<NearTriangle>();
        _host.Service<QueryScene>().Sync();
        _host.Service<QueryScene>().CollectTriangles(new Bounds(-Vector3.One, Vector3.One), Everything, near);
        // A box has six faces of two triangles each, and the bounds from -1 to 1 enclose the whole
        // plate at the origin.
        Assert.Equal(12, near.Count);
        Assert.All(near, t => Assert.Same(plate, t.Collider));
    }

    [Fact]
    public void Triggers_block_queries_unless_told_otherwise()
    {
        Scene.Create("zone").Add<BoxCollider>(b => b.IsTrigger = true);
        var through = new QueryParameters { LayerMask = Everything, Triggers = TriggerMode.Ignore };

        // A plain mask says nothing about triggers, so this form follows
        // Physics.QueriesHitTriggers, whereas the query in the next check decides for itself.
        Assert.True(Physics.Linecast(-Vector3.UnitX, Vector3.UnitX, Everything));
        Assert.False(Physics.Linecast(-Vector3.UnitX, Vector3.UnitX, through));
        Physics.QueriesHitTriggers = false;
        Assert.False(Physics.Linecast(-Vector3.UnitX, Vector3.UnitX, Everything));
    }

    /// <summary>Returns 1 if the ray could be compared, 0 if rounding decides.</summary>
    private static int Compare(BruteForceScene plain, Vector3 from, Vector3 dir, float distance, in QueryParameters query)
    {
        // The plain scene gives null when a ray is too close a call, for instance along an edge,
        // and such a ray is left out rather than failed.
        if (plain.Cast(from, dir, distance, query) is not { } expected)
            return 0;

        var hits = new RayHit[64];
        int count = Physics.RaycastAll(from, dir, hits, distance, query);
        string ray = $"from {from} along {dir} for {distance}, {(query.HitBackFaces ? "both sides" : "front")}";
        Assert.True(count == expected.Count, $"{count} hits instead of {expected.Count} {ray}");
        for (int i = 0; i < count; i++)
        {
            // Both lists must be in order of distance. Two hits at nearly the same distance may
            // swap places, so the collider is looked for among all expected hits within 0.002
            // instead of at the same index.
            Assert.True(Math.Abs(hits[i].Distance - expected[i].Distance) < 0.002, $"Hit {i} at {hits[i].Distance} instead of {expected[i].Distance} {ray}");
            Assert.Contains(expected, e => e.Id == hits[i].ColliderId && Math.Abs(hits[i].Distance - e.Distance) < 0.002);
            // Holds for back faces too: the reported normal has to be turned against the ray
            // whichever side was struck.
            Assert.True(Vector3.Dot(hits[i].Normal, dir) < 0, $"A normal points away {ray}");
        }

        return 1;
    }

    /// <summary>
    /// Spans the ground of BuildTown, 30 cells of 2 = 60 on each side, from a little below the
    /// surface to above it.
    /// </summary>
    private Vector3 Place() => new(_rand.Range(0f, 60f), _rand.Range(-2f, 12f), _rand.Range(0f, 60f));
    /// <summary>
    /// Flattening Y to 0.4 before normalizing makes rays run more level, so they cross more of the
    /// town before leaving it.
    /// </summary>
    private Vector3 Direction() => Vector3.Normalize(_rand.InSphere() * new Vector3(1, 0.4f, 1));

    /// <summary>Rolling ground with houses of boxes and meshes, and vehicles full of plates: turned, stretched and mirrored.</summary>
    private List<Collider> BuildTown()
    {
        var colliders = new List<Collider>();
        const int Cells = 30;
        var heights = new float[(Cells + 1) * (Cells + 1)];
        for (int i = 0; i < heights.Length; i++)
            heights[i] = _rand.Range(-1f, 1f);
        SceneObject ground = Scene.Create("ground");
        ground.Layer = Ground;
        colliders.Add(ground.Add<TerrainCollider>(t => t.Field = new HeightField(Cells, Cells, 2, heights)));

        for (int i = 0; i < 40; i++)
        {
            SceneObject house = Scene.Create("house");
            house.Layer = Walls;
            house.Transform.SetPose(Place(), Turn.Euler(_rand.InSphere() * 180));
            // A Y scale of -1 mirrors every fourth house, which turns its winding inside out;
            // front and back must still be told apart correctly.
            house.Transform.LocalScale = new Vector3(_rand.Range(0.5f, 2f), i % 4 == 0 ? -1 : 1, _rand.Range(0.5f, 2f));
            if (i % 2 == 0)
                colliders.Add(house.Add<BoxCollider>(b => (b.Center, b.Size) = (_rand.InSphere(), new Vector3(2, 3, _rand.Range(0.1f, 4f)))));
            else
                colliders.Add(house.Add<MeshCollider>(m => m.Mesh = RandomMesh(_rand.Range(4, 60))));
        }

        for (int i = 0; i < 6; i++)
        {
            SceneObject vehicle = Scene.Create("vehicle");
            vehicle.Transform.Position = Place();
            vehicle.Add<RigidBody>(b => b.IsKinematic = true);
            for (int k = 0; k < 12; k++)
            {
                SceneObject plate = Scene.Create("plate", vehicle.Transform);
                plate.Layer = Plates;
                plate.Transform.SetLocalPose(_rand.InSphere() * 2, Turn.Euler(_rand.InSphere() * 180));
                colliders.Add(plate.Add<MeshCollider>(m => m.Mesh = RandomMesh(6)));
            }
        }

        return colliders;
    }

    private Mesh RandomMesh(int triangles)
    {
        // No corner is shared between triangles, so the index list simply counts up. The first
        // corner of each triangle is placed freely and the other two near it: i = 7 builds on
        // corner 6.
        var corners = new Vector3[triangles * 3];
        for (int i = 0; i < corners.Length; i++)
            corners[i] = i % 3 == 0 ? _rand.InSphere() * 2 : corners[i - i % 3] + _rand.InSphere();
        return new Mesh(corners, [.. Enumerable.Range(0, corners.Length)]);
    }

    /// <summary>
    /// Adds a plate of two triangles whose corners, given in hull space before scaling by size, end
    /// up there whatever the sheet's own pivot and turn. The corners array is overwritten, so a
    /// caller can't use it again for another sheet.
    /// </summary>
    private SceneObject AddSheet(SceneObject hull, Vector3[] corners, Vector3 size)
    {
        SceneObject sheet = Scene.Create("sheet", hull.Transform);
        Vector3 pivot = _rand.InSphere();
        Quaternion turn = Turn.Euler(_rand.InSphere() * 180);
        sheet.Transform.SetLocalPose(pivot, turn);
        // Undoes the sheet's local pose in reverse order, first the pivot and then the turn, so
        // that applying the pose brings each corner back to corner * size, apart from rounding.
        for (int i = 0; i < corners.Length; i++)
            corners[i] = Vector3.Transform(corners[i] * size - pivot, Quaternion.Conjugate(turn));
        sheet.Add<MeshCollider>(m => m.Mesh = new Mesh(corners, [0, 1, 2, 0, 2, 3]));
        return sheet;
    }
}
