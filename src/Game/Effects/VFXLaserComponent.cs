namespace Vantrel.Core;

/// <summary>Names the two ends of a beam. The weapon puts them where the beam begins and ends.</summary>
public sealed class VFXLaserComponent : SceneComponent
{
    public SceneObject? laserStartGo, laserEndGo;
}
