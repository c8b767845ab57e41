namespace Vantrel.Engine;

/// <summary>
/// How the values of two materials are combined. If the two materials name different ways, the later one in this list applies.
/// </summary>
public enum Combine { Average, Minimum, Multiply, Maximum }

/// <summary>Friction and bounciness of a surface.</summary>
[StoredName("PhysicsMaterial")]
public sealed class PhysicsMaterial : RecordAsset
{
    public float Friction = 0.6f;
    public float Bounciness;
    public Combine FrictionCombine;
    public Combine BounceCombine;
}
