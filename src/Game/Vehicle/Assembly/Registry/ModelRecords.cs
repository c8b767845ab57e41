namespace Vantrel.Core;

/// <summary>The moving parts of an additional turret.</summary>
public struct FireSystemTransform
{
    public Transform? turret;
    public Transform? gun;
    public Transform? dym;
    public Transform? ffPoint;
    public Transform? fireEffectPoint;
    public Transform? gunFollowerTrans;
}

/// <summary>The muzzles and turrets of a group of simple guns.</summary>
public sealed class SimpleFireSystemTransform
{
    public List<SimpleFirePointTransform> simpleFirePointTransforms = [];
    public List<SimpleTurretTransform> simpleTurretTransforms = [];
}

public struct SimpleFirePointTransform
{
    public Transform? ffPoint;
    public Transform? fireEffectPoint;
    public Transform? fireDym;
}

public struct SimpleTurretTransform
{
    public Transform? turret;
    public Transform? gun;
    public Transform? dym;
}

/// <summary>An additional muzzle of the gun with this guid.</summary>
public struct TankFireTransform
{
    public string guid;
    public Transform? ffPoint;
    public Transform? fireEffectPoint;
    public Transform? gunDym;
}

public struct SubZoomPointTransform
{
    public string guid;
    public ESubZoomPointType zoomPointType;
    public Transform? customZoomPoint;
}

/// <summary>The uses of a texture with this file name, for replacement by a player's own skin.</summary>
public sealed class TextureRef
{
    public string textureName = "";
    public Ref[] refs = [];

    public struct Ref
    {
        public MeshRenderer? meshRenderer;

        /// <summary>Index of the renderer's material.</summary>
        public int materialId;
    }
}
