namespace Vantrel.Core;

// Data of this vehicle for the jobs that place wheels and track nodes.
public sealed partial class TrackController
{
    /// <summary>Maximum sag of a track below wheels in the air, in metres.</summary>
    private const float DefaultSag = 0.15f;

    private bool _isRegisteredToSystem;

    /// <summary>Index of this vehicle's first wheel in the arrays of <see cref="TrackControllerSystem"/>, which sets it.</summary>
    public int systemWheelOffset { get; set; }

    public int GetJobWheelCount() => B_CalculateWheelOrBonePosition ? _leftWheelInfos.Length + _rightWheelInfos.Length : 0;

    /// <summary>Maximum sag of the tracks at the current tilt of the vehicle: a track on its side does not sag.</summary>
    public float GetSagMaxDistance()
    {
        float most = vehicleTrackData is { isCustomSag: true } data ? data.sagMaxDistance : DefaultSag;
        return Math.Clamp(_dynamics.Up.Y, 0, 1) * most;
    }

    /// <summary>Writes the data that changes only when a vehicle is added or removed.</summary>
    internal void FillLayout(Span<RoadWheelRuntimeInfo> wheels, Span<TrackWheelStaticParam> staticParams)
    {
        int next = systemWheelOffset;
        foreach (RoadWheelRuntimeInfo[] side in (RoadWheelRuntimeInfo[][])[_leftWheelInfos, _rightWheelInfos])
        {
            for (int i = 0; i < side.Length; i++, next++)
            {
                wheels[next] = side[i];
                staticParams[next] = StaticParamOf(side, i);
            }
        }
    }

    /// <summary>Writes the current data of the wheels. Clears that of a hidden vehicle, so that its wheels stay where they are.</summary>
    internal void RefreshSystemWheelData(Span<TrackWheelFrameData> frameData)
    {
        if (!isVisible.Get())
        {
            frameData.Slice(systemWheelOffset, GetJobWheelCount()).Clear();
            return;
        }

        Vector3 forward = _dynamics.Forward, up = _dynamics.Up;
        float sag = GetSagMaxDistance();
        int next = systemWheelOffset;
        foreach (RoadWheelRuntimeInfo wheel in _leftWheelInfos)
            frameData[next++] = FrameDataOf(wheel, forward, up, sag);
        foreach (RoadWheelRuntimeInfo wheel in _rightWheelInfos)
            frameData[next++] = FrameDataOf(wheel, forward, up, sag);
    }

    private static TrackWheelFrameData FrameDataOf(RoadWheelRuntimeInfo wheel, Vector3 forward, Vector3 up, float sag)
    {
        wheel.col.GetWorldPose(out Vector3 center, out _);
        bool isGrounded = wheel.col.GetGroundHit(out WheelHit hit);
        return new TrackWheelFrameData
        {
            IsActive = true,
            DefaultBonePosition = wheel.boneDefaultTransform.position,
            BoneSagValue = wheel.GetSagDistance(sag),
            WheelCenter = center,
            WheelColCenterY = wheel.col.Center.Y,
            IsGrounded = isGrounded,
            WheelHitPoint = hit.Point,
            DynamicsForward = forward,
            DirUp = up
        };
    }

    private TrackWheelStaticParam StaticParamOf(RoadWheelRuntimeInfo[] side, int index)
    {
        VehicleTrackData data = vehicleTrackData!;
        float radius = side[index].radius;
        return new TrackWheelStaticParam
        {
            // The only wheel of a side counts as the last.
            EndOffsetForward = index == side.Length - 1 ? -radius * data.lastWheelBoneZOffset : index == 0 ? radius * data.firstWheelBoneZOffset : 0,
            EndOffsetUp = index == side.Length - 1 ? radius * data.lastWheelBoneYOffset : index == 0 ? radius * data.firstWheelBoneYOffset : 0,
            WheelBoneYOffset = data.wheelBoneYOffset,
            SuspensionYOffset = data.suspensionYOffSet
        };
    }

    private void RegisterToSystem()
    {
        if (_isRegisteredToSystem || !B_CalculateWheelOrBonePosition)
            return;

        VtrJobSystem<TrackController>.Instance.RegisterComponent(this);
        _isRegisteredToSystem = true;
    }

    private void UnregisterFromSystem()
    {
        if (_isRegisteredToSystem && VtrJobSystem<TrackController>.IsValid)
            VtrJobSystem<TrackController>.Instance.UnRegisterComponent(this);
        _isRegisteredToSystem = false;
    }
}
