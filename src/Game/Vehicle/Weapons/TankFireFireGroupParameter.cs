namespace Vantrel.Core;

/// <summary>The fire group of a gun: guns of one group fire in turn.</summary>
public sealed class TankFireFireGroupParameter
{
    public int groupID;
    public int priority;

    /// <summary>Minimum seconds after the group's last shot.</summary>
    public float fireMinDelay;

    public TankFireFireGroupParameter Clone() => (TankFireFireGroupParameter)MemberwiseClone();
}
