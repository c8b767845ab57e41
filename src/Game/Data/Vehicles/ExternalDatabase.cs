/*
 * Holds one vehicle's description as plain data: a wrapper with a tank, whose lists carry its
 * crew, armour, modules and shells. The classes have no methods and check nothing, so whoever
 * fills or reads them must validate the values. The module lists lie side by side on the tank
 * instead of inside one another, and id fields such as turret_id and gun_id are what can tie their
 * entries together. Numbers start at zero and text starts empty, so a value that was not supplied
 * looks the same as a real zero or empty text.
 */
namespace Vantrel.Core.ExternalDatabase;

// The description of a vehicle in an outside database, under its own names, for whoever brings its figures into content.

public sealed class Tankgg
{
    /// <summary>
    /// Starts as an empty tank, so its fields can be read before anything is filled in.
    /// </summary>
    public Tank tank = new();
}

public sealed class Tank
{
    /// <summary>
    /// The id is text, as is tank_id in the module classes, so the two compare without conversion.
    /// </summary>
    public string id = "", hidden = "", name = "", short_name = "", slug = "", description = "", type = "";
    public int tier, price, gold_price;
    /// <summary>
    /// Flags and references are kept as text here, so a reader has to interpret them before using
    /// them as conditions or numbers.
    /// </summary>
    public string not_in_shop = "", nation = "", battle_tier = "", siege_id = "", siege_slug = "", siege = "", wheeled = "";
    public int forward_speed, reverse_speed, repair_price;
    public double xp_factor, camo_price_factor, camo_still, camo_moving, camo_fire_penalty, camo_paint, camo_net;
    public string visual_model = "", collision_model = "";
    public int turret_pos_x;
    public double turret_pos_y, turret_pos_z;
    public string fake_turret = "";
    /// <summary>
    /// Health and repair health are whole numbers, so dividing one by the other truncates: 75 / 100
    /// gives 0 unless one is cast first.
    /// </summary>
    public int num_turret_slots, health, weight, ammo_rack_health, ammo_rack_repair_price, ammo_rack_repair_health;
    public int fuel_tank_health, fuel_tank_repair_price, fuel_tank_repair_health, fuel_tank_weight, armor_front;
    public int armor_side, armor_rear, siege_enter_time, siege_leave_time;
    public string hull_aiming = "";
    public int hull_elevation, hull_depression;
    /// <summary>
    /// Each tank creates its own lists, so adding an entry to one does not change another.
    /// </summary>
    public List<TagsItem> tags = [];
    public List<CrewItem> crew = [];
    public List<ArmorItem> armor = [];
    public string unlocks = "";
    public List<ChassisItem> chassis = [];
    public string wheels = "";
    public List<Turret_slotsItem> turret_slots = [];
    public List<TurretsItem> turrets = [];
    public List<GunsItem> guns = [];
    public List<ShellsItem> shells = [];
    public List<EnginesItem> engines = [];
    public List<RadiosItem> radios = [];
    public string version = "";
}

public sealed class TagsItem
{
    public string name = "";
}

public sealed class CrewItem
{
    public string role = "", filled_by = "";
}

public sealed class ArmorItem
{
    public string name = "";
    public int value, damage_factor;
    public string primary = "";
}

public sealed class ChassisItem
{
    public int id;
    public string identifier = "", tank_id = "", name = "";
    public int tier, price;
    public string not_in_shop = "";
    public int health, weight, repair_price, repair_health, max_climb_angle, max_load, brake_force;
    public string center_rotation = "";
    public int rotation_speed;
    public double terrain_hard, terrain_medium, terrain_soft, dispersion_movement, dispersion_rotation;
    public int armor;
    public string full_armor = "";
    public int axle_count;
    public string axle_lock_angles = "";
    public double center_offset;
    public string visual_model = "", collision_model = "";
    /// <summary>
    /// Only the y offset can hold a fraction; 0.5 for x or z would need conversion to a whole
    /// number first.
    /// </summary>
    public int hull_pos_x;
    public double hull_pos_y;
    public int hull_pos_z;
}

public sealed class Turret_slotsItem
{
    public int id;
    /// <summary>
    /// Text, unlike the numeric id of the slot itself.
    /// </summary>
    public string tank_id = "";
    public int slot, pos_x;
    public double pos_y, pos_z;
    public int rot_x, rot_y, rot_z;
}

public sealed class TurretsItem
{
    public int id;
    public string identifier = "", tank_id = "";
    public int turret_slot;
    public string name = "";
    public int tier, price;
    public string not_in_shop = "";
    public int health, weight, rotator_health, rotator_repair_price, rotator_repair_health, surveyor_health, surveyor_repair_price;
    public int surveyor_repair_health, rotation_speed, view_range, armor_front, armor_side, armor_rear;
    public string full_armor = "", visual_model = "", collision_model = "";
    public int gun_pos_x;
    public double gun_pos_y, gun_pos_z;
    public string has_multi_gun = "";
    /// <summary>
    /// The second gun's offsets are whole numbers, while the first gun's y and z can hold
    /// fractions.
    /// </summary>
    public int gun2_pos_x, gun2_pos_y, gun2_pos_z, camo_factor;
    /// <summary>
    /// Plain text, not a list: the gun records themselves are in the tank's guns, where turret_id
    /// can be matched with this turret's id.
    /// </summary>
    public string Guns = "";
}

public sealed class GunsItem
{
    public int id;
    public string identifier = "";
    public int turret_id;
    public string name = "";
    public int tier, price;
    public string not_in_shop = "";
    public int health, weight, repair_price, repair_health, elevation, depression, yaw_left, yaw_right, rotation_speed;
    public string pitch_limits = "";
    public int max_ammo;
    /// <summary>
    /// Single precision, unlike the dispersion below: 2.3 widened to double becomes about
    /// 2.29999995, so compare with a tolerance.
    /// </summary>
    public float reload_time, aim_time;
    public double dispersion, dispersion_rotation;
    public int dispersion_firing, dispersion_damaged, clip_size;
    public double clip_reload;
    public int burst_size, burst_reload;
    public string autoreload_time = "";
    public int autoreload_fraction;
    public string full_armor = "", dual_reload_time = "";
    public int dual_rate_time, dual_charge_time, dual_charge_threshold, dual_charge_cancel_time, dual_pre_charge_indication;
    public int dual_reload_lock_time, dual_after_shot_delay;
    public string visual_model = "", collision_model = "";
    public double camo_fire_penalty;
    /// <summary>
    /// Also text; the shell records are in the tank's shells.
    /// </summary>
    public string Shells = "";
}

public sealed class ShellsItem
{
    /// <summary>
    /// Text here, while the ids of guns, engines and radios are numbers.
    /// </summary>
    public string id = "";
    /// <summary>
    /// Has the same type as the id of a gun, so shells can be grouped by gun without parsing.
    /// </summary>
    public int gun_id;
    public string name = "", icon = "";
    public int price, gold_price;
    public string type = "";
    public int caliber;
    public float explosion_radius;
    public int damage, module_damage, penetration_loss, speed;
    public double gravity;
    public int range, penetration, min_penetration;
}

public sealed class EnginesItem
{
    public int id;
    public string identifier = "", tank_id = "", tags = "", name = "";
    public int tier, price;
    public string not_in_shop = "";
    public int health, weight, repair_price, repair_health, power;
    /// <summary>
    /// Double, so fractions survive, unlike the whole-number power and max_speed around it.
    /// </summary>
    public double fire_chance;
    public int max_speed;
}

public sealed class RadiosItem
{
    public int id;
    public string identifier = "", tank_id = "", name = "";
    public int tier, price;
    public string not_in_shop = "";
    public int health, weight, repair_price, repair_health, range;
}
