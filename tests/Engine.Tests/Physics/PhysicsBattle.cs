/*
 * Sets up a repeatable battle for stress tests: hilly terrain, turned buildings and a grid of
 * tanks that get new random orders every 75 steps. One random generator feeds both the layout and
 * the orders, so an added, dropped or moved draw changes the rest of the battle for the same seed.
 * While Run steps the physics, ImpactDiary passes contacts to Remember, which folds them into a
 * running hash. Hash finally adds the poses of the tanks, so that two battles can be compared by
 * one number.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>Many tanks that drive at random over rough ground among buildings.</summary>
internal sealed class PhysicsBattle : IDisposable
{
    private const int StepsPerOrder = 75;
    /// <summary>
    /// A square with sides of 1 m and no thickness; the scale of a plate gives it its size.
    /// </summary>
    private static readonly Mesh Sheet = new([new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, -0.5f), new(0.5f, 0, 0.5f)], [0, 1, 2, 2, 1, 3]);

    private readonly float _size;
    private readonly Rand _rand;
    /// <summary>
    /// Counts on across calls of Run, so splitting a run in two does not shift the rhythm of the
    /// orders.
    /// </summary>
    private int _steps;
    /// <summary>
    /// Start value of the 64-bit FNV-1a hash; Remember multiplies by its prime.
    /// </summary>
    private ulong _hash = 14695981039346656037;

    public PhysicsBattle(int tanks, int buildings, int cells, ulong seed = 1, int plates = 0)
    {
        _size = cells;
        _rand = new Rand(seed);
        Ground = Hills(cells);
        SceneObject terrain = Scene.Create("terrain");
        terrain.Layer = PhysicsRange.Ground;
        terrain.Add<TerrainCollider>(t => t.Field = Ground);

        for (int i = 0; i < buildings; i++)
        {
            Vector3 at = Place(20);
            // With its centre 3 m up and a height of 10 m, the house reaches 2 m into the ground,
            // which hides gaps on a slope.
            SceneObject house = Range.AddFixed(at + new Vector3(0, 3, 0), new Vector3(12, 10, 16));
            house.Transform.Rotation = Turn.Euler(0, _rand.Range(0f, 360f), 0);
        }

        // 60 tanks give 8 columns, spread from 120 to cells - 120. The Max in the gap avoids a
        // division by zero for a single tank.
        int side = (int)MathF.Ceiling(MathF.Sqrt(tanks));
        float gap = (cells - 240) / MathF.Max(1, side - 1);
        // IsBuiltOn casts rays before the first step, so the physics must learn here where the
        // houses were put and how they were turned.
        Physics.SyncTransforms();
        for (int i = 0; i < tanks; i++)
        {
            var at = new Vector3(120 + i % side * gap, 0, 120 + i / side * gap);
            while (IsBuiltOn(at))
                at.X += 5;
            Tank tank = Range.AddTank(OnGround(at), _rand.Range(0f, 360f));
            tank.Body.Object.Add<ImpactDiary>(d => d.Write = Remember);
            for (int k = 0; k < plates; k++)
                AddPlate(tank);
            Tanks.Add(tank);
        }
    }

    public PhysicsRange Range { get; } = new();
    public HeightField Ground { get; }
    public List<Tank> Tanks { get; } = [];

    public float FastestTurn { get; private set; }
    public int Overturned => Tanks.Count(t => t.UpY < 0.5f);
    public int Sunk => Tanks.Count(t => t.Position.Y < OnGround(t.Position).Y - 0.5f);

    public void Dispose() => Range.Dispose();

    public void Run(int steps)
    {
        for (int i = 0; i < steps; i++)
        {
            // In a fresh battle, 200 steps bring orders at steps 0, 75 and 150.
            if (_steps++ % StepsPerOrder == 0)
                GiveOrders();
            Range.Step();
            foreach (Tank tank in Tanks)
                FastestTurn = MathF.Max(FastestTurn, tank.Body.AngularVelocity.Length());
        }
    }

    /// <summary>Hash of the poses and velocities of all tanks and of the order of their contacts: equal only if every bit is.</summary>
    public ulong Hash()
    {
        // Goes on from the hash of the contacts and changes it, so a second call gives another
        // value. Call it once, at the end.
        foreach (Tank tank in Tanks)
        {
            (Vector3 p, Quaternion r, Vector3 v) = (tank.Position, tank.Body.Rotation, tank.Body.Velocity);
            foreach (float number in new[] { p.X, p.Y, p.Z, r.X, r.Y, r.Z, r.W, v.X, v.Y, v.Z })
                Remember(number);
        }

        return _hash;
    }

    /// <summary>
    /// Takes the bits of the number, so that even 0 and -0 differ. Each result feeds the next, so
    /// the order of calls counts too.
    /// </summary>
    private void Remember(float number) => _hash = (_hash ^ BitConverter.SingleToUInt32Bits(number)) * 1099511628211;

    private void GiveOrders()
    {
        foreach (Tank tank in Tanks)
        {
            // Both draws come before the border check, so the use of random numbers does not
            // depend on where a tank is.
            tank.Drive.Throttle = _rand.Range(0, 4) == 0 ? -1 : 1;
            tank.Drive.Steer = _rand.Range(-1, 2);
            Vector3 at = tank.Position;
            if (MathF.Min(at.X, at.Z) > 80 && MathF.Max(at.X, at.Z) < _size - 80)
                continue;

            // Drives back from the border.
            Vector3 inwards = Vector3.Normalize(new Vector3(_size / 2 - at.X, 0, _size / 2 - at.Z));
            Vector3 ahead = Vector3.Transform(Vector3.UnitZ, tank.Body.Rotation);
            tank.Drive.Throttle = 1;
            // Within about 37 degrees of the way inwards the tank goes straight. Otherwise the
            // sign picks the side: facing +Z with the middle towards +X gives 1.
            tank.Drive.Steer = Vector3.Dot(ahead, inwards) > 0.8f ? 0 : MathF.Sign(Vector3.Cross(ahead, inwards).Y);
        }
    }

    private void AddPlate(Tank tank)
    {
        // The plate is a child of the tank and has no body of its own, so its collider belongs to
        // the tank's body.
        SceneObject plate = Scene.Create("plate", tank.Body.Transform);
        plate.Layer = PhysicsRange.Plate;
        plate.Transform.LocalPosition = new Vector3(_rand.Range(-1.5f, 1.5f), _rand.Range(0f, 1.5f), _rand.Range(-3f, 3f));
        plate.Transform.LocalScale = new Vector3(_rand.Range(0.4f, 1.6f), 1, _rand.Range(0.4f, 1.6f));
        plate.Add<MeshCollider>(m => m.Mesh = Sheet);
    }

    private Vector3 Place(float margin) => OnGround(new Vector3(_rand.Range(margin, _size - margin), 0, _rand.Range(margin, _size - margin)));

    private Vector3 OnGround(Vector3 at) => at with { Y = Ground.HeightAt(at.X, at.Z) };

    private static bool IsBuiltOn(Vector3 at)
    {
        // Nine rays form a grid with gaps of 5 m: i = 5 looks at x + 5, z + 0. The layer mask
        // keeps the terrain from counting as a hit.
        for (int i = 0; i < 9; i++)
        {
            if (Physics.Raycast(at + new Vector3((i % 3 - 1) * 5, 200, (i / 3 - 1) * 5), -Vector3.UnitY, out _, 400, 1 << PhysicsRange.Building))
                return true;
        }

        return false;
    }

    private static HeightField Hills(int cells)
    {
        // A row of cells has one more corner than cells. The samples are stored row by row along
        // X.
        var heights = new float[(cells + 1) * (cells + 1)];
        for (int z = 0; z <= cells; z++)
        {
            for (int x = 0; x <= cells; x++)
            {
                float hills = MathF.Sin(x * 0.013f) * MathF.Cos(z * 0.017f) * 14 + MathF.Sin(x * 0.05f + z * 0.03f) * 3;
                heights[z * (cells + 1) + x] = hills + MathF.Sin(x * 0.31f) * MathF.Sin(z * 0.27f) * 0.5f;
            }
        }

        return new HeightField(cells, cells, 1, heights);
    }

    private sealed class ImpactDiary : SceneComponent, ICollisionHooks
    {
        /// <summary>
        /// Must be set in the callback of Add, because the hooks call it without a null check.
        /// </summary>
        public Action<float> Write = null!;

        public void OnCollisionEnter(Collision collision)
        {
            // Contacts reported in another order change the hash, even if the tanks end in the
            // same poses.
            Write(collision.RelativeVelocity.Length());
            Write(collision.Contacts[0].Point.X);
        }

        public void OnCollisionExit(Collision collision) => Write(Transform.Position.X);
    }
}
