namespace Vantrel.Core;

/// <summary>Constant data of a wheel, for vehicles with tracks of links. Lengths in metres.</summary>
public struct TrackWheelStaticParam
{
    /// <summary>Offset of the first and last node of a side, where the track leaves the ground. All other nodes have none.</summary>
    public float EndOffsetForward;
    public float EndOffsetUp;
    public float WheelBoneYOffset;

    /// <summary>Lifts the node of a wheel in the air.</summary>
    public float SuspensionYOffset;
}

/// <summary>Data of a wheel in the current frame, for vehicles with tracks of links. Vectors are in world space.</summary>
public struct TrackWheelFrameData
{
    /// <summary>Whether the vehicle is visible; otherwise its wheels and nodes stay where they are.</summary>
    public bool IsActive;
    public Vector3 DefaultBonePosition;
    public float BoneSagValue;
    public Vector3 WheelCenter;
    public float WheelColCenterY;
    public bool IsGrounded;
    public Vector3 WheelHitPoint;

    /// <summary>Directions of the hull.</summary>
    public Vector3 DynamicsForward;
    public Vector3 DirUp;
}

/// <summary>Job system that places the road wheels and their track nodes, for all vehicles with tracks of links.</summary>
public sealed class TrackControllerSystem : VtrJobSystem<TrackController>
{
    /// <summary>Large batches, since a wheel takes nanoseconds and waking a thread microseconds.</summary>
    private const int WheelsPerBatch = 512;

    private RoadWheelRuntimeInfo[] _wheels = [];
    private TrackWheelStaticParam[] _staticParams = [];
    private TrackWheelFrameData[] _frameData = [];
    private Vector3[] _bonePositions = [], _wheelPositions = [];
    private JobHandle _job;
    private bool _isJobScheduled, _isLayoutDirty;

    public override bool RegisterComponent(TrackController component)
    {
        _isLayoutDirty = true;
        return base.RegisterComponent(component);
    }

    public override void UnRegisterComponent(TrackController component)
    {
        _isLayoutDirty = true;
        base.UnRegisterComponent(component);
    }

    public override void Clear()
    {
        CompleteJob();
        components.Clear();
        _isLayoutDirty = true;
    }

    protected override void InitializeJob() => SubscribeRunners();

    protected override void TryAllocateExtraSpace() => MaxInstanceCount *= 2;

    protected override void ScheduleJob()
    {
        if (_isLayoutDirty)
            RebuildLayout();
        if (_wheels.Length == 0)
            return;

        foreach (TrackController vehicle in components)
            vehicle.RefreshSystemWheelData(_frameData);
        var placing = new PlaceWheels(_frameData, _staticParams, _bonePositions, _wheelPositions);
        if (_wheels.Length > WheelsPerBatch)
            _job = Jobs.Schedule(placing, _wheels.Length, WheelsPerBatch);
        else
            placing.Execute(0, _wheels.Length);
        _isJobScheduled = true;
    }

    protected override void CompleteJob()
    {
        if (!_isJobScheduled)
            return;

        _isJobScheduled = false;
        Jobs.Complete(_job);
        for (int i = 0; i < _wheels.Length; i++)
        {
            if (!_frameData[i].IsActive || _wheels[i].wheelTransform.Object.IsGone)
                continue;

            _wheels[i].boneTransform.Position = _bonePositions[i];
            _wheels[i].wheelTransform.Position = _wheelPositions[i];
        }
    }

    protected override void DisposeJob() => UnsubscribeRunners();

    private void RebuildLayout()
    {
        int count = 0;
        foreach (TrackController vehicle in components)
        {
            vehicle.systemWheelOffset = count;
            count += vehicle.GetJobWheelCount();
        }

        _wheels = new RoadWheelRuntimeInfo[count];
        _staticParams = new TrackWheelStaticParam[count];
        _frameData = new TrackWheelFrameData[count];
        _bonePositions = new Vector3[count];
        _wheelPositions = new Vector3[count];
        foreach (TrackController vehicle in components)
            vehicle.FillLayout(_wheels, _staticParams);
        _isLayoutDirty = false;
    }

    private readonly struct PlaceWheels(
        TrackWheelFrameData[] frameData, TrackWheelStaticParam[] staticParams, Vector3[] bones, Vector3[] wheels) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
            {
                ref readonly TrackWheelFrameData frame = ref frameData[i];
                ref readonly TrackWheelStaticParam wheel = ref staticParams[i];
                if (!frame.IsActive)
                    continue;

                // On the ground, the node lies at the point of contact; in the air, it sags from its rest pose.
                float lift = frame.IsGrounded
                    ? -Vector3.Dot(frame.DefaultBonePosition - frame.WheelHitPoint, frame.DirUp)
                    : frame.WheelColCenterY + wheel.SuspensionYOffset - frame.BoneSagValue;
                bones[i] = frame.DefaultBonePosition + frame.DynamicsForward * wheel.EndOffsetForward +
                    frame.DirUp * (lift + wheel.EndOffsetUp + wheel.WheelBoneYOffset);
                wheels[i] = frame.WheelCenter + frame.DirUp * wheel.WheelBoneYOffset;
            }
        }
    }
}
