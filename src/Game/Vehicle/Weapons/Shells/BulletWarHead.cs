/*
 * Numbers the warheads once in full and again in narrower enums, one for each group. Shells such
 * as ATGMBullet and VTExplosionBullet cast their narrow value straight to BulletWarHead, so a kind
 * must have the same number in both.
 */
namespace Vantrel.Core;

/// <summary>Kinds of warheads. Their names are also the keys of their texts.</summary>
public enum BulletWarHead
{
    AP = 1, APHEBC = 2, APHE = 4, APCR = 6, APC = 7, APCBC = 8, MG = 9, APFSDS = 10, AC = 11, APDS = 12, APDSFSLONG = 13, APBC = 14,
    HEAT = 1000, HEAT_FS = 1001, ROCKET = 2001, ATGM = 2002, HE = 3001, HESH = 3002, NUCLEAR = 3003, TORPEDO = 3004,
    Bomb = 4001, FireBall = 5001, Smoke = 6001
}

public enum PenetrateWarhead
{
    AP = 1, APHEBC = 2, APHE = 4, APCR = 6, APC = 7, APCBC = 8, MG = 9, APFSDS = 10, AC = 11, APDS = 12, APDSFSLONG = 13, APBC = 14
}

public enum HEATBulletWarhead { HEAT = 1000, HEAT_FS = 1001 }

public enum RocketWarhead { ROCKET = 2001, ATGM = 2002 }

public enum ExplosionWarhead { HE = 3001, HESH = 3002, NUCLEAR = 3003 }
