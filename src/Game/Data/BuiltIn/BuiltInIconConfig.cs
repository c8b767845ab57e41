/*
 * Holds one texture reference per icon and has no logic of its own. Each reference starts as null
 * and stays so in the new GameCoreConfig that GameRoot falls back to when loading fails, so code
 * that draws an icon must cope with a missing one. The instance is reached through the shared
 * GameRoot.GlobalCoreConfig, so replacing a texture here changes it for all readers.
 */
namespace Vantrel.Core;

/// <summary>The built-in icons, such as those of modules, crew, buffs and skills.</summary>
public sealed class BuiltInIconConfig : BaseBuiltInConfig
{
    public Texture? playerIcon;
    public Texture? sceneSupplyIcon;
    public Texture? sceneRepairIcon;
    public Texture? repairIcon;
    public Texture? damageIcon;
    public Texture? destroyIcon;
    public Texture? ammoShellIcon;
    public Texture? breechIcon;
    public Texture? elevatorIcon;
    public Texture? engineIcon;
    public Texture? internalArmorIcon;
    public Texture? oilTankIcon;
    public Texture? sightingIcon;
    public Texture? transmissionIcon;
    public Texture? traversingIcon;
    public Texture? commanderIcon;
    public Texture? driverIcon;
    public Texture? gunnerIcon;
    public Texture? reloaderIcon;
    public Texture? radioerIcon;
    public Texture? sightSkillIcon;
    public Texture? fixingTrackIcon;
    public Texture? artillerySkillIcon;
    public Texture? energyShieldSkillIcon;
    public Texture? supportSkillIcon;
    public Texture? takeControlSkillIcon;
    public Texture? ambushSkillIcon;
    public Texture? resupplySkillIcon;
    public Texture? supplyRackSkillIcon;
    public Texture? specificAngleReloadIcon;
    public Texture? stationaryRestrictionIcon;
}
