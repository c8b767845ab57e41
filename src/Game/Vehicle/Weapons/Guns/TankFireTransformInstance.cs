namespace Vantrel.Core;

/// <summary>A barrel of a gun.</summary>
public sealed class TankFireTransformInstance(Transform? ffPoint, Transform? fireEffectPoint, Transform? gunDym)
{
    /// <summary>The muzzle.</summary>
    public readonly Transform? ffPoint = ffPoint;
    public readonly Transform? fireEffectPoint = fireEffectPoint;

    /// <summary>What jumps back when it fires.</summary>
    public readonly Transform? gunDym = gunDym;
}
