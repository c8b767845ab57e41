namespace Vantrel.Core;

/// <summary>Guns of one group fire in turn.</summary>
public sealed class TankFireFireGroupParameter
{
    public int groupID;
    public int priority;

    /// <summary>Seconds since the group's last shot.</summary>
    public float fireMinDelay;

    public TankFireFireGroupParameter Clone() => (TankFireFireGroupParameter)MemberwiseClone();
}
