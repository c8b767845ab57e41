/*
 * Holds one set of textures for shells and skills, and picks the shell icon by warhead. IconOf
 * maps each warhead that it lists to one field, and gives the ap icon for any other. A texture
 * that is not set comes back as null, because the fallback depends on the warhead and not on
 * whether its texture exists. A new warhead therefore shows the ap icon until it has its own case
 * in IconOf.
 */
namespace Vantrel.Core;

/// <summary>A set of icons for shells and skills.</summary>
[StoredName("BulletIconData")]
public sealed class BulletIconData : RecordAsset
{
    public bool isDefault;
    public string guid = "";

    /// <summary>Sets with a lower number are listed first.</summary>
    public int order;
    public LocalizedName displayName = new();

    // The icons of shells.
    public Texture? ap;
    /// <summary>
    /// If this is null, IconOf returns null for APHEBC rather than ap, so callers must cope with a
    /// missing icon.
    /// </summary>
    public Texture? aphebc;
    public Texture? aphe;
    public Texture? apcr;
    public Texture? apc;
    public Texture? apcbc;
    public Texture? mg;
    public Texture? apfsds;
    public Texture? ac;
    public Texture? apds;
    public Texture? apdsfslong;
    public Texture? apbc;
    public Texture? heat;
    public Texture? heatfs;
    public Texture? rocket;
    public Texture? atgm;
    public Texture? atgm_he;
    public Texture? he;
    public Texture? hesh;
    public Texture? nuclear;
    public Texture? vt;
    public Texture? torpedo;
    public Texture? bomb;
    public Texture? fireball;
    public Texture? smoke;
    public Texture? chain;
    public Texture? laser;
    /// <summary>
    /// Found by guid rather than by warhead, so IconOf does not look here.
    /// </summary>
    public List<SkillIcon> skillIcons = [];

    /// <summary>The icon of shells with this warhead.</summary>
    public Texture? IconOf(BulletWarHead warhead) => warhead switch
    {
        BulletWarHead.APHEBC => aphebc,
        BulletWarHead.APHE => aphe,
        BulletWarHead.APCR => apcr,
        BulletWarHead.APC => apc,
        BulletWarHead.APCBC => apcbc,
        BulletWarHead.MG => mg,
        BulletWarHead.APFSDS => apfsds,
        BulletWarHead.AC => ac,
        BulletWarHead.APDS => apds,
        BulletWarHead.APDSFSLONG => apdsfslong,
        BulletWarHead.APBC => apbc,
        BulletWarHead.HEAT => heat,
        BulletWarHead.HEAT_FS => heatfs,
        BulletWarHead.ROCKET => rocket,
        BulletWarHead.ATGM => atgm,
        BulletWarHead.HE => he,
        BulletWarHead.HESH => hesh,
        BulletWarHead.NUCLEAR => nuclear,
        BulletWarHead.TORPEDO => torpedo,
        BulletWarHead.Bomb => bomb,
        BulletWarHead.FireBall => fireball,
        BulletWarHead.Smoke => smoke,
        _ => ap
    };
}

/// <summary>
/// Pairs a guid with its texture. The list that holds these entries does not itself prevent two
/// with the same guid.
/// </summary>
public sealed class SkillIcon
{
    public string guid = "";
    public Texture? icon;
}
