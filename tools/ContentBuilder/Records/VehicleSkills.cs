/*
 * Maps short text names to ready-made buff references and builds the fixed equipment table. Named
 * looks a skill up among factories and runs the one it finds, so each caller gets a fresh object.
 * NamedForCrew builds on Named and narrows the result to commander skills. Bonus appends "Buff" to
 * a value's name and tries the fire, engine, state and turret enumerations in that order, so the
 * first match wins. Skill configurations pass through Skill, which sets their version, and the
 * small helpers at the end wrap buffs through Refer.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The skills that vehicle files can name, and all equipment.</summary>
public static class VehicleSkills
{
    /// <summary>
    /// Links the shell to the volley: the spawn info asks for this name and the asset is listed
    /// under it, so both uses must stay equal.
    /// </summary>
    private const string StrikeShell = "strike";

    /// <summary>
    /// Holds factories rather than finished buffs, so nothing is built until a name is asked for.
    /// Keys match by exact case. The fractions follow the same rule as in Bonus: 0.25 adds a
    /// quarter, -0.15 takes 15 % off.
    /// </summary>
    private static readonly Dictionary<string, Func<SerializableBuffCasterRef>> All = new()
    {
        ["artillery"] = Artillery,
        ["ambush"] = static () => Skill(new AmbushStandbySkillConfig
        {
            durationForStationary = 8,
            stationaryDistanceThreshold = 0.5f,
            stationaryBuffRefs = [State(eStateBuff.ViewRangeBuff, 0.25f), Fire(eFireBuff.ReloadTimeBuff, -0.15f)]
        }),
        ["resupply"] = static () => Skill(new PositiveResupplySkillConfig { coolDownTime = 60, radius = 25, resupplyDuration = 10 }),
        ["repair"] = static () => Skill(new PositiveResupplySkillConfig { coolDownTime = 90, radius = 25, resupplySkillType = EResupplySkillType.ResupplyHp }),
        ["drone"] = static () => Skill(new WeaponSupportSkillConfig
        {
            coolDownTime = 45,
            weaponSupportInfo = new WeaponSupportInfo { visualType = EWeaponSupportVisualType.Zozaru, isScouting = true, maxScoutingDistance = 600 }
        }),
        ["take-control"] = static () => Skill(new TakeControlVehicleSkillConfig { coolDownTime = 20 }),
        ["box-shield"] = static () => Shield(new EnergyShieldInfo { armor = 900, distance = 7, sizeScale = new Vector3(1.2f, 1.4f, 1) }),
        ["sphere-shield"] = static () => Shield(new EnergyShieldInfo
        {
            shieldType = EShieldType.Sphere,
            armor = 600,
            duration = 6,
            distance = 0,
            sizeScale = new Vector3(1.2f)
        }),
        // A handicap for weapons with which a bot would never miss.
        ["bot-handicap"] = static () => Refer(new BotDedicatedBuff { buffRef = Fire(eFireBuff.DamageBuff, -0.3f) })
    };

    /// <summary>
    /// Throws on an unknown name instead of returning null, so a misspelt skill shows up at once,
    /// together with the valid names.
    /// </summary>
    public static SerializableBuffCasterRef Named(string name) => All.TryGetValue(name, out Func<SerializableBuffCasterRef>? make)
        ? make()
        : throw new ContentException($"There is no skill '{name}'. There are {string.Join(", ", All.Keys)}.");

    /// <summary>The skill with this name, in the form in which a commander can learn it.</summary>
    public static CrewSkillBuffRef NamedForCrew(string name)
    {
        // Only entries whose buff is a CrewSkillBuff pass. "bot-handicap" holds a BotDedicatedBuff
        // and is refused here, though Named accepts it.
        SerializableBuffCasterRef named = Named(name);
        if (!named.TryGetStatic(out SerializableBuffCaster? buff) || buff is not CrewSkillBuff skill)
            throw new ContentException($"'{name}' is not a skill that a commander can learn.");

        var reference = new CrewSkillBuffRef();
        reference.SetValue(skill);
        // SetValue receives only the buff, so the assets are carried over separately. Without this
        // line, "artillery" would arrive without the shell that its spawn info names.
        reference.safeRefAssetProvider.assets = named.safeRefAssetProvider.assets;
        return reference;
    }

    /// <param name="name">Value that changes, as in "ReloadTime".</param>
    /// <param name="share">The change as a fraction: -0.05 takes 5 % off.</param>
    public static SerializableBuffCasterRef Bonus(string name, float share) =>
        Enum.TryParse($"{name}Buff", out eFireBuff fire) ? Fire(fire, share)
        : Enum.TryParse($"{name}Buff", out eEngineBuff engine) ? Engine(engine, share)
        : Enum.TryParse($"{name}Buff", out eStateBuff state) ? State(state, share)
        : Enum.TryParse($"{name}Buff", out eTurretBuff turret) ? Turret(turret, share)
        : throw new ContentException($"There is no value '{name}' for a bonus to change. The equipment in VehicleSkills.cs shows what is.");

    /// <summary>
    /// Builds new objects on every call. The sign of a share matters: -0.1 on the gun-rammer cuts
    /// reload time by 10 %, while 0.15 raises elevation speed by 15 %.
    /// </summary>
    public static BuiltInBuffConfig Equipment() => new()
    {
        equipmentBuffList =
        [
            Item("gun-rammer", Fire(eFireBuff.ReloadTimeBuff, -0.1f), Turret(eTurretBuff.ElevationSpeedBuff, 0.15f)),
            Item("turbocharger", Engine(eEngineBuff.EnginePowerBuff, 0.12f), Engine(eEngineBuff.MaxSpeedBuff, 0.08f)),
            Item("improved-gears", Engine(eEngineBuff.MinSpeedBuff, 0.25f), Turret(eTurretBuff.TraverseSpeedBuff, 0.15f)),
            Item("selected-shells", Fire(eFireBuff.DamageBuff, 0.05f), Fire(eFireBuff.PenetrationBuff, 0.05f)),
            Item("coated-optics", State(eStateBuff.ViewRangeBuff, 0.15f), Fire(eFireBuff.DispersionBuff, -0.1f)),
            Item("spall-liner", State(eStateBuff.DamageResistanceBuff, -0.08f), State(eStateBuff.RepairTimeBuff, -0.2f))
        ]
    };

    /// <summary>A volley of 10 to 12 shells, spread over some forty metres.</summary>
    private static SerializableBuffCasterRef Artillery()
    {
        var shell = new ExplosionBullet
        {
            Name = "155 mm strike",
            caliber = 155,
            velocity = 320,
            penetration = 70,
            damage = 750,
            ExplosionRange = 12,
            forceModuleDestroyedRange = 2
        };
        (shell.moduleData.mass, shell.moduleData.explosiveMassEqualTNT, shell.maxDamagePershell) = (43, 6900, 120);
        // Set last, because the effects are worked out from the shell itself, which by now has its
        // calibre, mass and explosive.
        shell.bulletVFX = ShellEffects.Of(shell);

        SerializableBuffCasterRef skill = Skill(new ArtillerySkillConfig
        {
            coolDownTime = 75,
            initialCdType = EInitialCdType.CustomRatio,
            customInitialCdRatio = 0.6f,
            spawnInfos = [new() { artilleryBulletData = StrikeShell, attackAngle = 65, dispersion = 2.4f, count = new Vector2(10, 13), timeDelay = new Vector2(2, 9) }]
        });
        // Puts the shell beside the skill. The skill's own data holds only the shell's name, not
        // the shell.
        skill.safeRefAssetProvider.assets = [new SafeRefAsset { loadName = StrikeShell, instance = shell }];
        return skill;
    }

    /// <summary>
    /// Both shields share this cooldown of 25; only the shield's own data differs between them.
    /// </summary>
    private static SerializableBuffCasterRef Shield(EnergyShieldInfo shield) => Skill(new EnergyShieldSkillConfig { coolDownTime = 25, energyShieldInfo = shield });

    private static SerializableBuffCasterRef Skill(AbstractSkillConfig config)
    {
        // Stamps the version before the configuration is wrapped. A skill built without this
        // helper would have to do the same.
        config.version = config.GetVersion();
        return Refer(new CrewSkillBuff { crewSkill = config });
    }

    private static EquipmentBuffData Item(string guid, params SerializableBuffCasterRef[] buffs)
    {
        // One text serves three purposes: "gun-rammer" becomes the name and the GUID, and gives
        // the buff name "equipment_gun-rammer". Two items with the same text would share all
        // three.
        var item = new EquipmentBuffData { Name = guid, buffRefs = buffs };
        item.SetGuid(guid);
        item.SetBuffName($"equipment_{guid}");
        return item;
    }

    /// <summary>
    /// This helper and the three after it differ only in the type of buff. The share goes into
    /// buffValue unchanged, without scaling or a range check.
    /// </summary>
    private static SerializableBuffCasterRef Engine(eEngineBuff kind, float share) => Refer(new EquipmentEngineBuff { engineBuff = kind, buffValue = share });

    private static SerializableBuffCasterRef Fire(eFireBuff kind, float share) => Refer(new EquipmentFireBuff { fireBuff = kind, buffValue = share });

    private static SerializableBuffCasterRef State(eStateBuff kind, float share) => Refer(new EquipmentStateBuff { stateBuff = kind, buffValue = share });

    private static SerializableBuffCasterRef Turret(eTurretBuff kind, float share) => Refer(new EquipmentTurretBuff { turretBuff = kind, buffValue = share });

    /// <summary>
    /// Leaves the assets of the new reference alone, which is why Artillery adds its shell
    /// afterwards.
    /// </summary>
    private static SerializableBuffCasterRef Refer(SerializableBuffCaster buff)
    {
        var reference = new SerializableBuffCasterRef();
        reference.SetValue(buff);
        return reference;
    }
}
