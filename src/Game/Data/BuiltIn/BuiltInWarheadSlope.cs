/*
 * Stores one set of slope data per kind of warhead and picks between them in GetSlope. The fields
 * are nullable and start as null, so the result can be null even for a warhead that has a case of
 * its own.
 */
namespace Vantrel.Core;

/// <summary>The effect of sloped armour on each type of warhead.</summary>
public sealed class BuiltInWarheadSlope : BaseBuiltInConfig
{
    public WarheadSlope? slopeAc;
    public WarheadSlope? slopeAp;
    public WarheadSlope? slopeApbc;
    public WarheadSlope? slopeApc;
    public WarheadSlope? slopeApcbc;
    public WarheadSlope? slopeApcr;
    public WarheadSlope? slopeApds;
    public WarheadSlope? slopeApdsFs;
    public WarheadSlope? slopeApdsFsLong;
    public WarheadSlope? slopeAphe;
    public WarheadSlope? slopeAphebc;
    public WarheadSlope? slopeAtgm;

    /// <summary>The effect on warheads without an entry of their own.</summary>
    public WarheadSlope? slopeDefault;
    public WarheadSlope? slopeHe;
    public WarheadSlope? slopeHeat;
    public WarheadSlope? slopeHeatFs;
    public WarheadSlope? slopeHesh;
    public WarheadSlope? slopeMg;
    public WarheadSlope? slopeRocket;
    public WarheadSlope? slopeBomb;
    public WarheadSlope? slopeFireBall;
    public WarheadSlope? slopeTorpedo;

    /// <summary>
    /// The fallback depends on the warhead, not on whether its data is present: MG with slopeMg
    /// unset gives null, even if slopeDefault is set. HE and NUCLEAR share slopeHe, so changing
    /// that entry affects both. A value added to BulletWarHead gets slopeDefault without any
    /// warning until it has a case here.
    /// </summary>
    public WarheadSlope? GetSlope(BulletWarHead warHead) => warHead switch
    {
        BulletWarHead.AC => slopeAc,
        BulletWarHead.AP => slopeAp,
        BulletWarHead.APBC => slopeApbc,
        BulletWarHead.APC => slopeApc,
        BulletWarHead.APCBC => slopeApcbc,
        BulletWarHead.APCR => slopeApcr,
        BulletWarHead.APDS => slopeApds,
        BulletWarHead.APFSDS => slopeApdsFs,
        BulletWarHead.APDSFSLONG => slopeApdsFsLong,
        BulletWarHead.APHE => slopeAphe,
        BulletWarHead.APHEBC => slopeAphebc,
        BulletWarHead.ATGM => slopeAtgm,
        BulletWarHead.HE or BulletWarHead.NUCLEAR => slopeHe,
        BulletWarHead.HEAT => slopeHeat,
        BulletWarHead.HEAT_FS => slopeHeatFs,
        BulletWarHead.HESH => slopeHesh,
        BulletWarHead.MG => slopeMg,
        BulletWarHead.ROCKET => slopeRocket,
        BulletWarHead.Bomb => slopeBomb,
        BulletWarHead.FireBall => slopeFireBall,
        BulletWarHead.TORPEDO => slopeTorpedo,
        _ => slopeDefault
    };
}
