/*
 * Computes where the wheels, mounts and tyres of one side stand and lays the belt's nodes in the
 * order in which the belt runs. ApplyWheels drives the work: road wheels from front to back, the
 * rear end wheel, rollers from back to front, then the front end wheel, with these steps appending
 * to one shared node list. Z points forward, Y up and X to the right, and the distance methods
 * count backwards from the first wheel. Tyres are placed from their own list and add no nodes.
 */
namespace Vantrel.Core.Data;

/// <summary>Positions of wheels and tyres, and the nodes of each belt.</summary>
public sealed partial class DIYProceduralTrackData
{
    /// <summary>Maximum number of wheels of each kind on a side, whatever the design contains.</summary>
    public const int MaxWheels = 32;

    /// <summary>Height of the belt above the lowest point of a road wheel, in metres.</summary>
    public const float BeltLift = 0.05f;

    /// <summary>Builds one side. The belt runs back on the ground, up around the rear wheel, forward over the rollers and down again.</summary>
    public void ApplyWheels(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference)
    {
        // The list belongs to the reference and is filled in place. It is cleared even if belts
        // are off, so that no nodes of an earlier build remain.
        List<Transform> nodes = reference.GetTrackNodes(side);
        nodes.Clear();
        if (record.trackEnable.isEnabled)
        {
            // The sprocket takes one end and the idler the other: if it is in front, the rear
            // wheel is the idler.
            bool isFrontDriven = record.sprocketWheelFront.isEnabled;
            // The order of these four calls is the order of the nodes, so swapping two of them
            // would make the belt cross itself.
            AddRoadWheels(side, record, reference, nodes);
            // The Left kinds serve both sides here, since they merely tell sprocket from idler;
            // the side is passed separately.
            AddEndWheel(isFrontDriven ? EWheelType.LeftIdlerWheel : EWheelType.LeftSprocketWheel, isBack: true, GetBackAngles(record));
            AddRollers(side, record, reference, nodes);
            AddEndWheel(isFrontDriven ? EWheelType.LeftSprocketWheel : EWheelType.LeftIdlerWheel, isBack: false, GetFrontAngles(record));
            if (record.roadWheelMountEnable.isEnabled)
            {
                // Both sides are linked on each call, so the later call for the right side sees
                // the wheels of both.
                LinkTrackIK(reference.GetLeftWheels(), reference.GetMountWheels(EWheelType.LeftRoadWheel));
                LinkTrackIK(reference.GetRightWheels(), reference.GetMountWheels(EWheelType.RightRoadWheel));
            }
        }

        // Outside the condition, so a design without belts still gets its tyres.
        AddTires(side, record, reference);

        void AddEndWheel(EWheelType kind, bool isBack, float[] angles) => this.AddEndWheel(side, kind, isBack, angles, record, reference, nodes);
    }

    /// <summary>How far a road wheel stands behind the first one.</summary>
    public float GetRoadWheelDistance(DIYUserCustomizeProceduralTrackProperty record, int wheel)
    {
        // The interval is the gap between rims, so the step from one wheel to the next is a
        // diameter plus the gap. Interleaving subtracts the overlap, which can make the gap
        // negative.
        float size = 2 * record.roadWheelRadius.GetValue(), interval = GetRoadWheelInterval(record);
        if (record.roadWheelInterleaved.isEnabled)
            interval -= record.roadWheelInterleaveOverlap.GetValue();
        if (!record.roadWheelGroup.isEnabled)
            return wheel * (size + interval);

        // At least 1, since the count is a divisor below.
        int count = Math.Clamp(record.roadWheelGroupNumber.GetValue(), 1, MaxWheels);
        float inside = record.roadWheelGroupSpacing.GetValue();
        // The remainder gives the place within the group, the quotient the number of whole groups
        // in front. With a diameter of 0.6, groups of 2, an inner gap of 0.1 and an interval of
        // 0.2, wheels 0 to 3 stand at 0, 0.7, 1.5 and 2.2.
        return wheel % count * (size + inside) + wheel / count * (size * count + inside * (count - 1) + interval);
    }

    /// <summary>How far a roller stands behind the first one.</summary>
    public float GetSupportWheelDistance(DIYUserCustomizeProceduralTrackProperty record, int wheel) =>
        wheel * (2 * record.supportWheelRadius.GetValue() + GetSupportWheelInterval(record));

    /// <summary>Angles in degrees, measured from the front, at which the belt bends around the rear wheel, from the bottom to the top.</summary>
    public static float[] GetBackAngles(DIYUserCustomizeProceduralTrackProperty record)
    {
        (float inside, float outside) = (record.rearInCurve.GetValue(), record.rearOutCurve.GetValue());
        // -180 is the rearmost point and stays fixed, while the factors scale the angles on either
        // side. With factors of 1 the belt goes from the lower rear at -240 to the top at -90; an
        // inner factor of 0.9 gives -216 and -202.5, nearer to the rearmost point.
        return [-240 * inside, -225 * inside, -180, -135 * outside, -90 * outside];
    }

    /// <summary>Angles in degrees, measured from the front, at which the belt bends around the front wheel, from the top to the bottom.</summary>
    public static float[] GetFrontAngles(DIYUserCustomizeProceduralTrackProperty record)
    {
        (float inside, float outside) = (record.frontInCurve.GetValue(), record.frontOutCurve.GetValue());
        // Starts at the top, -90, passes the foremost point at 0 and ends low at 60 if the factors
        // are 1, so the belt meets the first road wheel from above.
        return [-90 * outside, -45 * outside, 0, 45 * inside, 60 * inside];
    }

    /// <summary>Adds the nodes of a belt around a wheel. Angles are measured from the front.</summary>
    public static void AddCornerNodes(DIYProceduralTrackReference reference, List<Transform> trackNodes, Vector3 wheelPoint, float wheelRadius, float[] angles)
    {
        foreach (float angle in angles)
        {
            (float sin, float cos) = MathF.SinCos(angle * Turn.ToRadians);
            // The minus makes positive angles point down: with a radius of 0.4, -90 gives a node
            // 0.4 above the centre, and 0 one 0.4 in front of it.
            trackNodes.Add(reference.CreateTrackNode(wheelPoint + new Vector3(0, -sin, cos) * wheelRadius));
        }
    }

    /// <summary>Lets each arm follow its wheel.</summary>
    public static void LinkTrackIK(Transform[] wheels, Transform[] mounts)
    {
        // Pairs go by position in the two arrays, so wheels and mounts must be in the same order.
        // Zip stops at the shorter array, and surplus entries stay unlinked.
        foreach ((Transform wheel, Transform mount) in wheels.Zip(mounts))
        {
            if (mount.Object.GetBelow<TrackIK>() is { } arm)
                arm.target = wheel;
        }
    }

    private void AddRoadWheels(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference, List<Transform> nodes)
    {
        // The lowest point of the first wheel, not its centre: the start point, moved outwards by
        // the track spacing and forward by the player's value.
        Vector3 first = reference.RoadWheelStartPoint!.Transform.LocalPosition + GetTrackSpaceLocalOffset(side, record) + Vector3.UnitZ * record.roadWheelForward.GetValue();
        float radius = record.roadWheelRadius.GetValue();
        // A number of zero or less builds no wheels and adds no nodes.
        for (int i = 0; i < Math.Min(record.roadWheelNumber.GetValue(), MaxWheels); i++)
        {
            Vector3 ground = first - Vector3.UnitZ * GetRoadWheelDistance(record, i), center = ground + Vector3.UnitY * radius;
            SceneObject wheel = reference.CreateRoadWheel(side, record, this);
            // The index tells the component which wheels are odd, so it must match the position in
            // the row.
            wheel.Get<DIYProceduralWheelComponent>()!.InitInterleaved(i, record.roadWheelInterleaved.isEnabled, record.roadWheelOddWheelInterleave.isEnabled);
            wheel.Transform.LocalPosition = center;
            // The node hangs on the ground point rather than the centre, so the lower run keeps
            // its height when the radius changes.
            nodes.Add(reference.CreateTrackNode(ground + Vector3.UnitY * BeltLift));
            if (!record.roadWheelMountEnable.isEnabled)
                continue;

            // The mount's own offset and that of the road wheels add up along the outward
            // direction, so positive values move it outwards on both sides.
            reference.CreateRoadWheelMount(side, record, isBack: false).Transform.LocalPosition =
                center + GetWheelOffset(side) * (record.roadWheelMountOffset.GetValue() + GetRoadWheelOffset(record)) +
                new Vector3(0, record.roadWheelMountHeight.GetValue(), record.roadWheelMountForward.GetValue());
        }
    }

    /// <summary>Adds the sprocket or the idler.</summary>
    private void AddEndWheel(
        ETrackDirection side, EWheelType kind, bool isBack, float[] angles, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference, List<Transform> nodes)
    {
        bool isSprocket = kind == EWheelType.LeftSprocketWheel;
        float forward = (isSprocket ? record.sprocketWheelForward : record.idlerWheelForward).GetValue();
        float height = (isSprocket ? record.sprocketWheelHeight : record.idlerWheelHeight).GetValue();
        float radius = reference.GetWheelRadius(record, kind);
        // The anchor depends on the end, while sizes and offsets depend on the kind, so changing
        // the driven end swaps the wheels but not the anchors.
        SceneObject sceneObject = (isBack ? reference.BackUpperWheelPoint : reference.FrontUpperWheelPoint)!;
        // Adding the radius makes the height apply to the wheel's lowest point, so a larger wheel
        // grows upwards.
        Vector3 center = sceneObject.Transform.LocalPosition + GetTrackSpaceLocalOffset(side, record) + new Vector3(0, radius + height, forward);

        SceneObject wheel = isSprocket ? reference.CreateSprocketWheel(side, record, this) : reference.CreateIdlerWheel(side, record, this);
        wheel.Transform.LocalPosition = center;
        AddCornerNodes(reference, nodes, center, radius, angles);
        if (!(isSprocket ? record.sprocketWheelMountEnable : record.idlerWheelMountEnable).isEnabled)
            return;

        SceneObject mount = isSprocket ? reference.CreateSprocketWheelMount(side, record, isBack) : reference.CreateIdlerWheelMount(side, record, isBack);
        mount.Transform.LocalPosition = center + GetWheelOffset(side) * reference.GetWheelOffset(record, this, kind);
    }

    /// <summary>Adds the return rollers. The belt's upper run stays the same even if the rollers are invisible.</summary>
    private void AddRollers(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference, List<Transform> nodes)
    {
        float radius = record.supportWheelRadius.GetValue();
        Vector3 first = reference.SupportWheelStartPoint!.Transform.LocalPosition + GetTrackSpaceLocalOffset(side, record) +
                        new Vector3(0, radius + record.supportWheelHeight.GetValue(), record.supportWheelForward.GetValue());
        // Counts down because the upper run goes forward: three rollers are visited as 2, 1, 0,
        // from the rearmost to the first.
        for (int i = Math.Min(record.supportWheelNumber.GetValue(), MaxWheels) - 1; i >= 0; i--)
        {
            Vector3 center = first - Vector3.UnitZ * GetSupportWheelDistance(record, i);
            if (record.enableSupportWheel.isEnabled)
            {
                reference.CreateSupportWheel(side, record, this).Transform.LocalPosition = center;
                if (record.supportWheelMountEnable.isEnabled)
                    reference.CreateSupportWheelMount(side, record).Transform.LocalPosition = center + GetWheelOffset(side) * GetSupportWheelOffset(record);
            }

            // The belt lies on top of the roller, one radius above its centre.
            nodes.Add(reference.CreateTrackNode(center + Vector3.UnitY * radius));
        }
    }

    private static void AddTires(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackReference reference)
    {
        for (int i = 0; i < Math.Min(record.tireProperties.Count, MaxWheels); i++)
        {
            TireProperty tire = record.tireProperties[i];
            SceneObject wheel = reference.CreateTire(side, tire);
            wheel.Name = $"Tire_{side}_{i}";
            Vector3 ground = tire.position.GetValue().ToVector3();
            // The stored X is meant for the right side and mirrored for the left, so 1.2 becomes
            // -1.2 there. The stored Y is the tyre's lowest point, and the track spacing plays no
            // part.
            wheel.Transform.LocalPosition = new Vector3(side == ETrackDirection.Left ? -ground.X : ground.X, ground.Y + tire.radius.GetValue(), ground.Z);
        }
    }
}
