using Avalonia;
using Avalonia.Media;
using Camera = Vantrel.Engine.Camera;

namespace Vantrel.Core;

/// <summary>Draws the marks for range and lead. Computes their positions again when the shell, the range setting or the zoom changes.</summary>
public sealed class UserSightBallisticLayer : PaintedElement
{
    private const float FireAngleEpsilon = 0.005f;
    private const float FieldOfViewEpsilon = 0.1f;

    /// <summary>Distance of the point that is projected to the screen to measure an angle, in metres.</summary>
    private const float MilReferenceDistance = 1000;

    /// <summary>Half the width of the shortest notch, as a fraction of the screen.</summary>
    private const float MinNotchSize = 0.005f;

    /// <summary>Length of 1 in the data of a circular scale, in units of the interface.</summary>
    private const double CircleUnit = 500;

    private const double RingRadius = 5;

    /// <summary>Upper limit and precision of the search for the zeroed range, in metres.</summary>
    private const float MaxRange = 50_000, RangeEpsilon = 0.1f;

    private static readonly SightPen Mark = new(2);

    private UserSightData? _data;
    private Camera? _camera;
    private float _velocity, _gravity, _drag, _fireAngle, _fov;
    private float[][] _distanceSolve = [], _horRangeSolve = [];
    private float[] _lineSolve = [];

    public void Setup(UserSightData data, Camera camera)
    {
        _data = data;
        _camera = camera;
        _velocity = float.MinValue;
        _distanceSolve = [.. data.ballistics.Select(static set => new float[set.crosshairDistances.Length])];
        _horRangeSolve = [.. data.ballistics.Select(static set => new float[set.crosshairHorRanges.Length])];
        _lineSolve = new float[data.lineThousandths.Length];
        InvalidateVisual();
    }

    /// <returns>True if the marks were computed again.</returns>
    public bool SetParams(float velocity, float gravity, float fireAngle, float drag)
    {
        float fov = _camera.Exists() ? _camera.FieldOfView : 0;
        if (velocity == _velocity && gravity == _gravity && drag == _drag &&
            MathF.Abs(fireAngle - _fireAngle) < FireAngleEpsilon && MathF.Abs(fov - _fov) < FieldOfViewEpsilon)
            return false;

        (_velocity, _gravity, _drag, _fireAngle, _fov) = (velocity, gravity, drag, fireAngle, fov);
        Solve();
        InvalidateVisual();
        return true;
    }

    /// <summary>
    /// Heights of a straight scale's range marks above the screen's lower edge, as fractions of the screen's height. NaN where there is no
    /// mark.
    /// </summary>
    public float[] GetDistanceSolve(int ballistic) => _distanceSolve[ballistic];

    /// <summary>Point on a circular scale. For such scales, <see cref="GetDistanceSolve"/> returns angles, anticlockwise from the right.</summary>
    /// <param name="inset">Distance inwards from the scale's edge.</param>
    public Point OnCircle(float degrees, float inset)
    {
        (double sin, double cos) = Math.SinCos(degrees * Turn.ToRadians);
        return new Rect(Bounds.Size).Center + new Point(cos, -sin) * (CircleUnit * (_data!.circleEdge - inset));
    }

    /// <summary>Positions of the lead marks, as fractions of the screen from the left.</summary>
    public float[] GetHorRangeSolve(int ballistic) => _horRangeSolve[ballistic];

    protected override void Paint(DrawingContext context)
    {
        if (_data is null)
            return;

        for (int i = 0; i < _data.ballistics.Length; i++)
        {
            if (_data.circleMode)
                DrawCircleBallistic(context, _data.ballistics[i], _distanceSolve[i]);
            else
                DrawCommonBallistic(context, _data.ballistics[i], _distanceSolve[i]);
            DrawHorRange(context, _data.ballistics[i], _horRangeSolve[i]);
        }

        for (int i = 0; i < _data.lineThousandths.Length; i++)
            DrawLineThousandth(context, _data.lineThousandths[i], _lineSolve[i]);
    }

    private void Solve()
    {
        if (_data is null || !_camera.Exists())
            return;

        Int2 screen = _camera.PixelSize;
        for (int i = 0; i < _data.ballistics.Length; i++)
        {
            UserSightData.Ballistic set = _data.ballistics[i];
            float velocity = set.dynamicVelocity ? _velocity : set.defaultVelocity, gravity = set.dynamicGravity ? _gravity : set.defaultGravity;

            // There are no range marks with dispersion, nor for a shell that does not drop.
            if (GameDataManager.DispersionMode || gravity <= 0)
                Array.Fill(_distanceSolve[i], float.NaN);
            else if (_data.circleMode)
                SolveCircle(set, velocity, gravity, _distanceSolve[i]);
            else
                SolveColumn(set, velocity, gravity, _distanceSolve[i]);

            for (int j = 0; j < set.crosshairHorRanges.Length; j++)
                _horRangeSolve[i][j] = MilX(set.crosshairHorRanges[j].range, screen.X);
        }

        for (int i = 0; i < _lineSolve.Length; i++)
            _lineSolve[i] = MilX(_data.lineThousandths[i].range, screen.X);
    }

    private void SolveColumn(UserSightData.Ballistic set, float velocity, float gravity, float[] heights)
    {
        Vector3 angles = Turn.Angles(_camera!.Transform.Rotation);
        Quaternion barrel = Turn.Euler(angles.X + _fireAngle, angles.Y, 0);
        for (int i = 0; i < heights.Length; i++)
        {
            Vector3 offset = Vector3.Transform(GetTrajectoryPoint(set.crosshairDistances[i].range, velocity, gravity), barrel);
            heights[i] = float.IsNaN(offset.Y) ? float.NaN : _camera.WorldToScreen(_camera.Transform.Position + offset).Y / _camera.PixelSize.Y;
        }
    }

    /// <summary>
    /// Spreads the marks over the scale by the shell's drop at their range. The scale turns with the gun, so that the zeroed range stands
    /// at its start.
    /// </summary>
    private void SolveCircle(UserSightData.Ballistic set, float velocity, float gravity, float[] degrees)
    {
        float maxDrop = 0;
        for (int i = 0; i < degrees.Length; i++)
        {
            degrees[i] = -GetTrajectoryPoint(set.crosshairDistances[i].range, velocity, gravity).Y;
            maxDrop = degrees[i] > maxDrop ? degrees[i] : maxDrop;
        }

        float zeroedDrop = GetDropAtZeroedRange(velocity, gravity);
        for (int i = 0; i < degrees.Length; i++)
            degrees[i] = _data!.initialRadialAngle - (degrees[i] - zeroedDrop) / maxDrop * _data.radialAngle;
    }

    /// <summary>
    /// Drop at the range that the sight is zeroed for, where the drop cancels the gun's elevation. Found by bisection, as drag leaves no
    /// closed solution.
    /// </summary>
    private float GetDropAtZeroedRange(float velocity, float gravity)
    {
        float slope = MathF.Tan(-_fireAngle * Turn.ToRadians), near = 0, far = MaxRange;
        while (far - near > RangeEpsilon)
        {
            float middle = (near + far) / 2;
            (near, far) = -GetTrajectoryPoint(middle, velocity, gravity).Y < slope * middle ? (middle, far) : (near, middle);
        }

        return slope * near;
    }

    /// <summary>Position of a shell from a level barrel at a range. NaN if it never gets there.</summary>
    private Vector3 GetTrajectoryPoint(float range, float velocity, float gravity)
    {
        float time = BallisticSolver.TimeAtDistance(range, velocity, _drag);
        Vector2 flown = time >= BallisticSolver.Unreachable ? new Vector2(float.NaN) : BallisticSolver.XY(time, gravity, velocity, _drag);
        return new Vector3(0, -flown.Y, flown.X);
    }

    /// <summary>X of a horizontal angle on the screen, as a fraction of its width.</summary>
    private float MilX(float mils, float width)
    {
        Vector3 direction = Vector3.Transform(_camera!.Transform.Forward, Turn.Euler(0, _data!.ThousandthScale() * mils * 360, 0));
        return _camera.WorldToScreen(_camera.Transform.Position + direction * MilReferenceDistance).X / width;
    }

    private void DrawCommonBallistic(DrawingContext context, UserSightData.Ballistic set, float[] heights)
    {
        for (int i = 0; i < heights.Length; i++)
        {
            if (!float.IsFinite(heights[i]))
                continue;

            float notch = set.crosshairDistances[i].notchSize, middle = set.horzOffSet + 0.5f;
            double y = Bounds.Height * (1 - heights[i]);
            Mark.Line(context,
                new Point(Bounds.Width * (middle - MinNotchSize + MathF.Min(notch, 0)), y),
                new Point(Bounds.Width * (middle + MinNotchSize + MathF.Max(notch, 0)), y));
        }
    }

    private void DrawCircleBallistic(DrawingContext context, UserSightData.Ballistic set, float[] degrees)
    {
        for (int i = 0; i < degrees.Length; i++)
        {
            if (!float.IsFinite(degrees[i]))
                continue;

            if (_data!.drawCircleLines)
                Mark.Line(context, OnCircle(degrees[i], _data.circleNotchOffSet), OnCircle(degrees[i], _data.circleNotchOffSet + set.crosshairDistances[i].notchSize));
            if (set.drawCircle)
                Mark.Circle(context, OnCircle(degrees[i], 0), RingRadius, isFilled: false);
        }
    }

    private void DrawHorRange(DrawingContext context, UserSightData.Ballistic set, float[] markPositions)
    {
        for (int i = 0; i < markPositions.Length; i++)
        {
            if (!float.IsFinite(markPositions[i]))
                continue;

            float notch = set.crosshairHorRanges[i].notchSize;
            double x = Bounds.Width * markPositions[i], middle = 1 - (set.crosshairHorRangeVertOffSet + 0.5f);
            Mark.Line(context, new Point(x, Bounds.Height * (middle + notch)), new Point(x, Bounds.Height * (middle - notch)));
        }
    }

    private void DrawLineThousandth(DrawingContext context, UserSightData.LineThousandth line, float start)
    {
        if (!float.IsFinite(start))
            return;

        var pen = new SightPen(MathF.Max(line.thickness, 2), line.isOverrideColor ? line.color : null);
        for (int i = 1; i < line.points.Length; i++)
            pen.Line(context, PlaceOf(line.points[i - 1]), PlaceOf(line.points[i]));

        Point PlaceOf(Vector2 point) => new(Bounds.Width * (point.X + start), Bounds.Height * (1 - (point.Y + 0.5f)));
    }
}
