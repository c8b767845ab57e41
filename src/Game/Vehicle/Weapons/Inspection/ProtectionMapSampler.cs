/*
 * Turns a camera view, a set of hit boxes and a shell into a penetration texture, with the cost
 * spread over calls to Tick. Begin finds the screen area of the vehicle, picks a resolution and
 * casts all view rays at once, storing a mask, hit points and directions. Tick then fires test
 * shots at the masked texels in batches, and on the last one widens the result and publishes the
 * texture. The work buffers are allocated once and shared by all steps, with rows packed by the
 * current map's width, so only one map can be in progress.
 */
using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>
/// Samples a protection map over several frames: the probability that a shell penetrates a vehicle, at each
/// point in a camera's view. The result is a small texture with one channel, whose first row is the lowest.
/// </summary>
public sealed class ProtectionMapSampler : IDisposable
{
    /// <summary>Margin around the vehicle, and minimum size of the map, as fractions of the screen.</summary>
    private const float BoundsPadding = 0.03f, MinExtent = 0.01f;
    /// <summary>
    /// The hit limit sizes the ray batch and also addresses its results, so the begin, schedule and
    /// collect calls of one batch must pass the same number.
    /// </summary>
    private const int MinResolution = 8, MaxHitsPerRay = 32;
    private const float ViewReach = 100, ShotReach = 50, RunUp = 0.1f;

    private readonly int _maxResolution;
    /// <summary>
    /// Texels to evaluate in the current tick; the array's length is the limit per tick.
    /// </summary>
    private readonly int[] _tickIndices;
    private readonly byte[] _pixels;
    private readonly bool[] _hitMask, _maskScratch;
    private readonly Vector3[] _hitPoints, _rayDirs;
    private int _width, _height, _cursor;
    private ShotSolverProfile _profile;
    private (int Min, int Max) _penetration;
    private float _shellVelocity;

    /// <param name="isMobile">Whether to compute a coarser map in smaller steps.</param>
    public ProtectionMapSampler(bool isMobile = false)
    {
        _maxResolution = isMobile ? 64 : 96;
        _tickIndices = new int[isMobile ? 96 : 192];
        // Sized for the largest square map, so a smaller one uses only the first width times
        // height entries.
        int texels = _maxResolution * _maxResolution;
        (_pixels, _hitMask, _maskScratch) = (new byte[texels], new bool[texels], new bool[texels]);
        (_hitPoints, _rayDirs) = (new Vector3[texels], new Vector3[texels]);
    }

    public enum EState { Idle = 0, Sampling = 1 }

    public EState State { get; private set; }

    /// <summary>Number of finished maps. Each is a new texture, and the one before is disposed.</summary>
    public int MapVersion { get; private set; }
    /// <summary>
    /// Null until the first map is finished. Cancelling, or a Begin that fails, leaves the last
    /// texture in place.
    /// </summary>
    public Texture? MapTexture { get; private set; }

    /// <summary>The part of the screen that the map covers, from 0 to 1: left, bottom, width and height.</summary>
    public Vector4 MapRect { get; private set; }

    /// <summary>View-projection matrix of the camera at the start.</summary>
    public Matrix4x4 CaptureViewProjection { get; private set; }
    public Vector3 CaptureForward { get; private set; }

    /// <summary>Starts a new map. Returns false if there is nothing to sample.</summary>
    public bool Begin(Camera? camera, IReadOnlyList<HitBox>? hitBoxes, BulletData? bullet, float distance)
    {
        Cancel();
        if (camera is null || hitBoxes is null || bullet is null || ViewportRect(camera, hitBoxes) is not { } rect)
            return false;

        var screen = new Vector2(camera.PixelSize.X, camera.PixelSize.Y);
        Vector2 pixels = new Vector2(rect.Z, rect.W) * screen;
        float longest = MathF.Max(pixels.X, pixels.Y);
        if (longest < 1)
            return false;

        // Scales down only, keeping the aspect ratio: with a limit of 96, an area of 960 by 480
        // pixels gives 96 by 48 texels. The clamps below raise a very thin side to 8 and catch a
        // ceiling that rounding pushed past the limit.
        pixels *= MathF.Min(_maxResolution / longest, 1);
        _width = Math.Clamp((int)MathF.Ceiling(pixels.X), MinResolution, _maxResolution);
        _height = Math.Clamp((int)MathF.Ceiling(pixels.Y), MinResolution, _maxResolution);
        (MapRect, CaptureViewProjection, CaptureForward) = (rect, camera.WorldToPicture, camera.Transform.Forward);
        (_profile, _penetration, _shellVelocity) = (ShotSolverProfile.Create(bullet), bullet.GetPenetrationRange(null, distance), bullet.GetVelocityAtDistance(distance));
        // Needs the map's size and MapRect, so it runs after they are set. The camera is not read
        // again, so it may move while later ticks sample.
        FindArmour(camera, screen);
        (_cursor, State) = (0, EState.Sampling);
        return true;
    }

    /// <summary>
    /// Does one batch of work, and nothing while idle. A map of 96 by 48 texels, all on armour,
    /// takes 24 ticks at 192 per tick.
    /// </summary>
    public void Tick()
    {
        if (State != EState.Sampling)
            return;

        int count = 0, texels = _width * _height;
        // Texels that missed the vehicle don't count towards the limit, so one tick can pass over
        // large empty areas.
        for (; _cursor < texels && count < _tickIndices.Length; _cursor++)
        {
            // The buffer still holds the previous map, and misses are not written by Evaluate.
            _pixels[_cursor] = 0;
            if (_hitMask[_cursor])
                _tickIndices[count++] = _cursor;
        }

        if (count > 0)
            Evaluate(_tickIndices.AsSpan(0, count));
        if (_cursor < texels)
            return;

        // Runs only once every texel is evaluated, because it adds texels to the hit mask. Two
        // passes widen the edge by two texels; the second is pointless if the first found nothing
        // to fill.
        if (Dilate())
            Dilate();
        MapTexture?.Dispose();
        var info = new TextureInfo(_width, _height, PixelFormat.R8) { Filter = TextureFilter.Linear, Wrap = TextureWrap.Clamp };
        // The range makes a copy of the array, so the next map can reuse the buffer without
        // touching this texture's pixels.
        MapTexture = new Texture(info, [_pixels[..texels]]) { Name = "ProtectionMap", KeepsPixels = true };
        MapVersion++;
        Cancel();
    }

    public void Cancel() => (State, _profile) = (EState.Idle, default);

    public void Dispose()
    {
        Cancel();
        MapTexture?.Dispose();
        MapTexture = null;
    }

    /// <summary>
    /// Projects the box around the active, enabled colliders to the screen. Null means there are
    /// none, or that too little of the box is in view.
    /// </summary>
    private static Vector4? ViewportRect(Camera camera, IReadOnlyList<HitBox> plates)
    {
        Bounds all = Bounds.Empty;
        foreach (Collider collider in plates.SelectMany(static plate => plate.Object.Components).OfType<Collider>())
        {
            if (collider.Enabled && collider.Object.ActiveInTree)
                all = all.Union(collider.Bounds);
        }

        if (all.IsEmpty)
            return null;

        (Vector2 min, Vector2 max, int behind) = (new Vector2(float.MaxValue), new Vector2(float.MinValue), 0);
        for (int corner = 0; corner < 8; corner++)
        {
            // The bits of the number choose the corner: 5 is binary 101, so maximum X, minimum Y
            // and maximum Z.
            Vector3 seen = camera.WorldToScreen(all.Min + all.Size * new Vector3(corner & 1, corner >> 1 & 1, corner >> 2));
            Vector2 viewport = new(seen.X / camera.PixelSize.X, seen.Y / camera.PixelSize.Y);
            (min, max, behind) = (Vector2.Min(min, viewport), Vector2.Max(max, viewport), behind + (seen.Z < 0 ? 1 : 0));
        }

        // A corner behind the camera has no usable screen position, so a box that is partly behind
        // takes the whole screen.
        if (behind > 0)
            return behind == 8 ? null : new Vector4(0, 0, 1, 1);

        min = Vector2.Max(min - new Vector2(BoundsPadding), Vector2.Zero);
        Vector2 size = Vector2.Min(max + new Vector2(BoundsPadding), Vector2.One) - min;
        // A vehicle off the screen also ends here: if its right edge is at -0.2, the width becomes
        // -0.17.
        return size.X < MinExtent || size.Y < MinExtent ? null : new Vector4(min, size.X, size.Y);
    }

    private void FindArmour(Camera camera, Vector2 screen)
    {
        // Only front faces count, since the view may go past the rim of an open fighting compartment and meet a wall from inside.
        var query = new QueryParameters { LayerMask = RayUtil.ArmourMask };
        Span<RayCommand> rays = RayUtil.BeginRayBatch(_width * _height, maxHitsPerCommand: 1);
        for (int i = 0; i < rays.Length; i++)
        {
            // Half a texel is added to aim at the centre. With a width of 96, ray 97 is column 1
            // of row 1.
            var inMap = new Vector2((i % _width + 0.5f) / _width, (i / _width + 0.5f) / _height);
            Ray ray = camera.ScreenRay((new Vector2(MapRect.X, MapRect.Y) + inMap * new Vector2(MapRect.Z, MapRect.W)) * screen);
            rays[i] = new RayCommand { Origin = ray.Origin, Direction = _rayDirs[i] = ray.Direction, Distance = ViewReach, Query = query };
        }

        RayUtil.ScheduleRayBatch(rays.Length, maxHitsPerCommand: 1, minCommandsPerJob: 32);
        for (int i = 0; i < rays.Length; i++)
        {
            ReadOnlySpan<RayHit> hits = RayUtil.CollectBatchHits(i, maxHitsPerCommand: 1);
            (_hitMask[i], _hitPoints[i]) = hits.IsEmpty ? (false, default) : (true, hits[0].Point);
        }
    }

    /// <summary>
    /// Fires one shot per listed texel along its view ray. Results come back by position in the
    /// batch, so the list maps them to their texels.
    /// </summary>
    private void Evaluate(ReadOnlySpan<int> texels)
    {
        Span<RayCommand> rays = RayUtil.BeginRayBatch(texels.Length, MaxHitsPerRay);
        for (int i = 0; i < rays.Length; i++)
        {
            Vector3 direction = _rayDirs[texels[i]];
            // Starts slightly before the stored point, so that the plate found there lies ahead of
            // the ray and is hit too.
            rays[i] = new RayCommand { Origin = _hitPoints[texels[i]] - direction * RunUp, Direction = direction, Distance = ShotReach, Query = RayUtil.GetPenetrateQueryParameters() };
        }

        RayUtil.ScheduleRayBatch(rays.Length, MaxHitsPerRay, minCommandsPerJob: 8);
        for (int i = 0; i < rays.Length; i++)
        {
            ReadOnlySpan<RayHit> hits = RayUtil.CollectBatchHits(i, MaxHitsPerRay);
            float chance = RayUtil.EvaluatePenetration(_profile, hits, _rayDirs[texels[i]], _penetration.Min, _penetration.Max, _shellVelocity).Probability;
            _pixels[texels[i]] = (byte)IntMath.Round(Math.Clamp(chance, 0, 1) * 255);
        }
    }

    /// <summary>Dilation: texels beside the vehicle take the mean of their neighbours on it, so that filtering leaves no dark rim.</summary>
    private bool Dilate()
    {
        // The pass reads this snapshot while it changes the mask. Otherwise texels just filled
        // would count as neighbours of the next ones, and the edge would spread along the scan
        // direction.
        _hitMask.CopyTo(_maskScratch, 0);
        bool hasChanged = false;
        for (int i = 0; i < _width * _height; i++)
        {
            if (_maskScratch[i] || MeanAround(i % _width, i / _width) is not { } mean)
                continue;

            (_pixels[i], _hitMask[i], hasChanged) = (mean, true, true);
        }

        return hasChanged;
    }

    /// <summary>
    /// Averages the set texels in the 3 by 3 block, cut off at the map's borders; 10, 20 and 25
    /// give 18, as the division drops the fraction. Null means no set neighbour, which differs from
    /// a mean of 0 beside armour that can't be penetrated.
    /// </summary>
    private byte? MeanAround(int column, int row)
    {
        int sum = 0, count = 0;
        for (int y = Math.Max(row - 1, 0); y <= Math.Min(row + 1, _height - 1); y++)
        {
            for (int x = Math.Max(column - 1, 0); x <= Math.Min(column + 1, _width - 1); x++)
            {
                if (_maskScratch[x + y * _width])
                    (sum, count) = (sum + _pixels[x + y * _width], count + 1);
            }
        }

        return count > 0 ? (byte)(sum / count) : null;
    }
}
