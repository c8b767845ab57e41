/*
 * Plain data without logic, which BulletData reaches through its bulletVFX field. GetBulletIcon
 * there reads the sprite.
 */
namespace Vantrel.Core;

/// <summary>Effects of a shell in flight and where it hits. Strings are names of pooled effects.</summary>
[StoredName("BulletVFX")]
public sealed class BulletVFX : RecordAsset
{
    /// <summary>
    /// When true with a sprite set, GetBulletIcon returns that sprite before it looks in the icon
    /// set. When false, the sprite still serves as the last fallback if the icon set yields
    /// nothing.
    /// </summary>
    public bool isOverrideSprite;
    public Texture? bulletSprite;
    public string hitGround = "";
    public List<string> overrideHitGrounds = [];
    public string hitArmor = "";
    public List<string> overrideHitArmors = [];
    public string hitArmorRicochet = "";
    public List<string> overrideHitArmorRicochets = [];
    public string vtExplode = "";
    public List<string> overrideVtExplodes = [];
    public string weaponProjectileEffect = "";
    public List<string> overrideWeaponProjectileEffects = [];
    public bool isOverrideWeaponProjectileEffect;
    public SceneObject? overrideWeaponProjectileEffect;
    public EWaveInteractType waveInteractType;
    public WaveInteractParameter customWaveInteract = WaveInteractParameter.Middle;
    public string hitWater = "";
    public List<string> overrideHitWaters = [];
}
