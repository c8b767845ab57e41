/*
 * Turns the simulated particles into one instance record each, once Run has done its steps and
 * only if the frame is drawn. MakeRecords sorts the particles if asked, then writes a quad or a
 * mesh for each, feeds the ribbons and gathers the bounds. It reads the same Frame and particle
 * array as the steps, so it belongs to the same job, and its results may be read only after
 * ParticleService.Finish.
 */
namespace Vantrel.Engine;

// Writes the instance records of the particles. Those of quads hold other values in their rows than those of meshes; see particle.vert.
internal sealed partial class ParticleSimulation
{
    private float[] _distances = [];

    /// <summary>
    /// Only the first RecordCount entries are valid. The array grows to the capacity of the
    /// particle array and keeps stale records behind them.
    /// </summary>
    public InstanceRecord[] Records { get; private set; } = [];
    public int RecordCount { get; private set; }

    /// <summary>Bounds of all records, in the world.</summary>
    public Bounds Bounds { get; private set; }

    private void MakeRecords()
    {
        ParticleLook look = system.Look;
        if (look.Sorting == ParticleSorting.ByDistance)
            SortByDistance();
        if (Records.Length < _count)
            Records = new InstanceRecord[_items.Length];

        ParticleTrails? trails = Trails;
        trails?.Begin(system.Trail!);
        EffectValue growth = system.Ageing.Size;
        EffectColor fading = system.Ageing.Tint;
        Vector3 min = new(float.PositiveInfinity), max = new(float.NegativeInfinity);
        float largest = 0;
        bool isReversed = look.Sorting == ParticleSorting.NewestBehind;
        for (int i = 0; i < _count; i++)
        {
            // Adding appends and Step keeps the order, so the newest particle is last and is drawn
            // over the others unless the index runs backwards.
            ref readonly Particle p = ref _items[isReversed ? _count - 1 - i : i];
            // Step leaves particles with a negative age where they are; they take the values of
            // age 0.
            float age = MathF.Max(0, p.Age * p.AgeRate);
            float size = p.Size * growth.At(age, p.Random);
            Vector4 tint = p.Tint * fading.At(age, p.Random);
            Vector3 position = ToWorld(p.Position);
            float reach = look.Form == ParticleForm.Mesh
                ? WriteMesh(ref Records[i], p, position, size, EffectPacking.Pack(tint))
                : WritePicture(ref Records[i], p, position, size, age, EffectPacking.Pack(tint));
            if (p.Trail > 0)
                trails?.Follow(p.Trail, position, p.Age, size, tint);
            min = Vector3.Min(min, position);
            max = Vector3.Max(max, position);
            largest = MathF.Max(largest, reach);
        }

        RecordCount = _count;
        // Has meaning only if RecordCount is above 0, as min and max otherwise keep their
        // infinities.
        Bounds = new Bounds(min, max).Grown(largest);
    }

    /// <returns>Radius around the particle's position.</returns>
    private float WritePicture(ref InstanceRecord record, in Particle p, Vector3 position, float size, float age, uint tint)
    {
        ParticleLook look = system.Look;
        Vector3 proportions = system.Proportions;
        Vector3 axis = Vector3.Zero;
        float width = size * proportions.X, height = size * proportions.Y;
        if (look.Form == ParticleForm.Stretched)
        {
            // Step adds the drift to the position but not to p.Velocity, so it is added here to
            // point the quad along its real path.
            Vector3 own = system.Motion.Velocity is { } drift ? p.Velocity + ToSpace(drift, age, p.Random) : p.Velocity;
            Vector3 velocity = Frame.IsLocal ? Vector3.Transform(own, Frame.Turn) : own;
            float speed = velocity.Length();
            height = height * look.Length + speed * look.LengthPerSpeed;
            // A particle at rest has no direction, and dividing by its speed could give NaN.
            axis = speed > 0.001f ? velocity / speed : Frame.Forward;
            position += axis * (height * look.Lift);
        }
        else if (look.Form == ParticleForm.Billboard)
        {
            position.Y += height * look.Lift;
            // Not a direction for billboards: X holds the smallest height and Y the lift in
            // metres.
            axis = new Vector3(look.SmallestInPicture, height * look.Lift, 0);
        }

        (float frame, float next) = FrameAt(look.Sheet, age, p.Random);
        record.Row0 = new Vector4(width, height, p.Rotation, position.X);
        record.Row1 = new Vector4(axis, position.Y);
        record.Row2 = new Vector4(frame, next, look.LargestInPicture, position.Z);
        // One byte each for columns, rows and form from bit 8 up: 4 columns, 2 rows and Stretched
        // give 0x01020400.
        uint flags = (uint)look.Sheet.Columns << 8 | (uint)look.Sheet.Rows << 16 | (uint)look.Form << 24;
        record.Look = new InstanceLook(0, flags, Tint: tint);
        // The whole side, not half: with a lift of 0.5 the far edge is a full height away from the
        // position.
        return MathF.Max(width, height);
    }

    /// <inheritdoc cref="WritePicture"/>
    private float WriteMesh(ref InstanceRecord record, in Particle p, Vector3 position, float size, uint tint)
    {
        // Each particle tumbles about an axis of its own.
        (float sin, float cos) = MathF.SinCos(p.Random * MathF.Tau);
        // Derived from p.Random, so the axis stays the same in each frame.
        var axis = Vector3.Normalize(new Vector3(cos, p.Random - 0.5f, sin));
        // The right factor applies first: the mesh tumbles, then turns with the emitter if the
        // simulation is local.
        Quaternion turn = Frame.Turn * Quaternion.CreateFromAxisAngle(axis, p.Rotation);
        var matrix = Matrix4x4.CreateScale(system.Proportions * size) * Matrix4x4.CreateFromQuaternion(turn);
        matrix.Translation = position;
        record = new InstanceRecord(matrix, new InstanceLook(0, 0, Tint: tint));
        return size * (system.Look.Mesh?.Bounds.Extents.Length() ?? 1);
    }

    /// <summary>The frame of the sheet with the progress towards the next one as its fraction, and the next frame.</summary>
    private static (float Frame, float Next) FrameAt(ParticleSheet sheet, float age, float random)
    {
        int count = sheet.TakesOneRow ? sheet.Columns : sheet.Columns * sheet.Rows;
        if (count <= 1 && sheet.Rows <= 1)
            return (0, 0);

        float fraction = sheet.Frame.At(age, random) * sheet.Cycles;
        // A single cycle ends on the last frame instead of wrapping to the first. With 16 frames,
        // a fraction of 0.5 gives 7.5 and next 8; with several cycles, 15.5 blends into 0.
        float frame = sheet.Cycles == 1 ? fraction * (count - 1) : (fraction - MathF.Floor(fraction)) * count;
        // The factor keeps a random number of 1 within the last row: 3.996 becomes row 3 of 4.
        int first = sheet.TakesOneRow ? (int)(random * 0.999f * sheet.Rows) * sheet.Columns : 0;
        return (first + frame, first + ((int)frame + 1) % count);
    }

    private void SortByDistance()
    {
        if (_distances.Length < _count)
            _distances = new float[_items.Length];
        // The inverse of ToWorld, applied once to the eye instead of to each particle.
        Vector3 eye = Vector3.Transform(Frame.Eye - Frame.Origin, Quaternion.Conjugate(Frame.Turn));
        for (int i = 0; i < _count; i++)
            _distances[i] = -Vector3.DistanceSquared(eye, _items[i].Position);
        // Reorders the particles themselves. Negated distances put the furthest first: 5 m (-25)
        // is drawn before 2 m (-4).
        _distances.AsSpan(0, _count).Sort(_items.AsSpan(0, _count));
    }
}
