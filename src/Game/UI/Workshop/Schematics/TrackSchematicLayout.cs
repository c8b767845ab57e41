/*
 * Computes where wheels, belt and centre of gravity lie when running gear is seen from the side,
 * without drawing anything. The constructor does the work: it adds the wheels and belt nodes of an
 * enabled track, then the tyres, and records the ground height on the way. A later change of the
 * property therefore needs a new layout. Heights in the property refer to the underside of a
 * wheel, so the radius is added to get its centre.
 */
using Vector2 = System.Numerics.Vector2;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Elements of the running gear schematic.</summary>
public enum ETrackSchematicPart : byte
{
    /// <summary>
    /// Part of a default wheel or target, so a search without a result reads as nothing found.
    /// </summary>
    None = 0,
    RoadWheel = 1,
    SupportWheel = 2,
    SprocketWheel = 3,
    IdlerWheel = 4,
    Tire = 5,
    CenterOfGravity = 6,
    RadiusHandle = 7
}

/// <summary>
/// The index counts from 0 within one kind; for a tyre it is the place in the property's list.
/// </summary>
public readonly record struct SchematicWheel(ETrackSchematicPart Part, int Index, Vector2 Center, float Radius);

/// <summary>Side view layout of running gear, in metres, with forward to the right. Matches the 3D model.</summary>
public sealed class TrackSchematicLayout
{
    private readonly List<SchematicWheel> _wheels = [];
    private readonly List<Vector2> _trackNodes = [];

    public TrackSchematicLayout(DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty record)
    {
        if (record.trackEnable.isEnabled)
        {
            // The calls follow the belt round its loop: road wheels, back wheel, rollers, front
            // wheel. Consecutive nodes are joined, so another order would make the outline cross
            // itself. The flag puts the sprocket at one end and the idler at the other.
            bool isFrontDriven = record.sprocketWheelFront.isEnabled;
            AddRoadWheels(data, record);
            AddEndWheel(record, !isFrontDriven, data.BackUpperWheelPoint.localPosition, DIYProceduralTrackData.GetBackAngles(record));
            AddRollers(data, record);
            AddEndWheel(record, isFrontDriven, data.FrontUpperWheelPoint.localPosition, DIYProceduralTrackData.GetFrontAngles(record));
        }

        for (int i = 0; i < Math.Min(record.tireProperties.Count, DIYProceduralTrackData.MaxWheels); i++)
        {
            (SerializeVector3 ground, float radius) = (record.tireProperties[i].position.GetValue(), record.tireProperties[i].radius.GetValue());
            _wheels.Add(new SchematicWheel(ETrackSchematicPart.Tire, i, new Vector2(ground.z, ground.y + radius), radius));
            Touch(ground.y);
        }

        CenterOfGravity = new Vector2(record.centerOfGravityForward.GetValue(), record.centerOfGravityHeight.GetValue());
    }

    public IReadOnlyList<SchematicWheel> Wheels => _wheels;

    /// <summary>Closed polygon of the track.</summary>
    public IReadOnlyList<Vector2> TrackNodes => _trackNodes;
    public Vector2 CenterOfGravity { get; }

    /// <summary>The lowest point at which a wheel stands.</summary>
    public float? Ground { get; private set; }

    /// <summary>
    /// Starts from the centre of gravity, so its marker is included and the result is defined even
    /// without wheels.
    /// </summary>
    public (Vector2 Least, Vector2 Most) GetBounds()
    {
        (Vector2 min, Vector2 max) = (CenterOfGravity, CenterOfGravity);
        foreach (Vector2 node in _trackNodes)
            (min, max) = (Vector2.Min(min, node), Vector2.Max(max, node));
        foreach (SchematicWheel wheel in _wheels)
            (min, max) = (Vector2.Min(min, wheel.Center - new Vector2(wheel.Radius)), Vector2.Max(max, wheel.Center + new Vector2(wheel.Radius)));
        return (min, max);
    }

    private void AddRoadWheels(DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty record)
    {
        Vector3 first = data.RoadWheelStartPoint.localPosition;
        float radius = record.roadWheelRadius.GetValue();
        for (int i = 0; i < Math.Min(record.roadWheelNumber.GetValue(), DIYProceduralTrackData.MaxWheels); i++)
        {
            var ground = new Vector2(first.Z + record.roadWheelForward.GetValue() - data.GetRoadWheelDistance(record, i), first.Y);
            _wheels.Add(new SchematicWheel(ETrackSchematicPart.RoadWheel, i, ground + new Vector2(0, radius), radius));
            // The belt is raised by BeltLift, whereas the ground is taken without it.
            _trackNodes.Add(ground + new Vector2(0, DIYProceduralTrackData.BeltLift));
            Touch(ground.Y);
        }
    }

    /// <summary>Adds the return rollers. The belt runs over their positions even if they are disabled.</summary>
    private void AddRollers(DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty record)
    {
        Vector3 first = data.SupportWheelStartPoint.localPosition;
        // With a start of 0.8, an offset of 0.1 and a radius of 0.1, the centre lies at 1.0 and
        // the belt node at 1.1.
        float radius = record.supportWheelRadius.GetValue(), height = first.Y + record.supportWheelHeight.GetValue() + radius;
        // Counts down, against the order of the road wheels, so the nodes return towards the
        // front.
        for (int i = Math.Min(record.supportWheelNumber.GetValue(), DIYProceduralTrackData.MaxWheels) - 1; i >= 0; i--)
        {
            var center = new Vector2(first.Z + record.supportWheelForward.GetValue() - data.GetSupportWheelDistance(record, i), height);
            if (record.enableSupportWheel.isEnabled)
                _wheels.Add(new SchematicWheel(ETrackSchematicPart.SupportWheel, i, center, radius));
            _trackNodes.Add(center + new Vector2(0, radius));
        }
    }

    private void AddEndWheel(DIYUserCustomizeProceduralTrackProperty record, bool isSprocket, Vector3 position, float[] angles)
    {
        float radius = (isSprocket ? record.sprocketWheelRadius : record.idlerWheelRadius).GetValue();
        float forward = (isSprocket ? record.sprocketWheelForward : record.idlerWheelForward).GetValue();
        float height = (isSprocket ? record.sprocketWheelHeight : record.idlerWheelHeight).GetValue();
        var center = new Vector2(position.Z + forward, position.Y + height + radius);
        _wheels.Add(new SchematicWheel(isSprocket ? ETrackSchematicPart.SprocketWheel : ETrackSchematicPart.IdlerWheel, 0, center, radius));
        foreach (float angle in angles)
        {
            (float sin, float cos) = MathF.SinCos(float.DegreesToRadians(angle));
            // The minus sign makes positive angles turn downwards: 0 degrees is the foremost point
            // of the wheel and 90 the lowest. The angles have to come in belt order.
            _trackNodes.Add(center + new Vector2(cos, -sin) * radius);
        }
    }

    /// <summary>
    /// The first call sets the ground and later ones can only lower it. It stays null without road
    /// wheels and tyres.
    /// </summary>
    private void Touch(float height) => Ground = Math.Min(Ground ?? height, height);
}
