/*
 * Holds a fixed list of display names for bots, built once when the class is first used and
 * offered through a read-only interface, so several threads can read it without a lock.
 */
namespace Vantrel.Protocol;

/// <summary>
/// The names take the forms that players' names take: with blanks, digits, underscores, full stops,
/// an apostrophe or an ampersand. Code that puts them into markup therefore has to escape them like
/// any other text.
/// </summary>
public static class BotNames
{
    /// <summary>
    /// Each entry is plain ASCII with single blanks inside and none at its ends, so
    /// PlayerText.CleanLine returns it unchanged. A new entry should keep to this, and to
    /// MessageBounds.NICK_NAME.
    /// </summary>
    public static readonly IReadOnlyList<string> All =
    [
        "Iron Badger", "SteelThistle", "Grumpy_Otto", "Marlow77", "TurretTosser", "Old Boots", "QuietThunder", "Hedgehog 12", "NorthWindow",
        "Kasimir", "LooseBolt", "Dust Devil", "Captain Plum", "RustyAnchor", "Ferro_21", "Mudlark", "SideScraper", "Tin Lizzie", "Wolfram",
        "Olga R.", "BrickByBrick", "Noisy Cricket", "HullDownHenry", "Tarmac", "Velvet Hammer", "Ditch Digger", "Pavlo K.", "SpareTrack",
        "ZeroFog", "Lazy Sunday", "Bramble", "MortarBoard", "Ten Past Nine", "Hexnut", "Grandpa's Tractor", "Sergeant Soup", "Bogdan_62",
        "LeftFlank", "Kettle On", "Ricochet Rita", "Tobias", "Foxglove", "NoBrakes", "Wet Powder", "Cobalt Crow", "Gearbox Gus", "Anneli",
        "Winterline", "Fourth Crewman", "Sandbagger", "Pike 31", "Ember", "SlowButSure", "Two Left Tracks", "Harvest Moon", "Brakepad",
        "Juniper", "Night Shift", "Dr. Diesel", "Oskar_V", "Mossback", "Cannon Fodder Ltd.", "Ravel", "The Late Shift", "Ironing Board",
        "Puddle Jumper", "Sable 9", "Emil and Friends", "Lantern", "ThickPlate", "Cold Start", "Birch", "Miss Fire", "Hatch Open!",
        "Gravel Eater", "Tomasz", "Low Gear", "Stoneware", "Clutch Burner", "Pine Marten", "Radio Silence", "Ludo", "Blue Smoke",
        "Sprocket_5", "Barn Door", "Yrsa", "Trench Foot", "Wandering Zero", "Paperweight", "Hollow Point 3", "Kilo Kilo", "Marzipan",
        "Snorkel", "Uncle Bob", "Half Track Mind", "Dunlin", "Stray Round", "Tea at Four", "Grisha", "Wooden Gun", "Frostbite 40",
        "Overmatch", "Milo_the_Loader", "Last Gallon", "Hawthorn", "Bent Barrel", "Recoil Ron", "Zephyr", "Gunpowder Tea", "Field Repair",
        "Petra", "Long Halt", "Bumblebee 7", "Cupola", "Sunken Lane", "Heavy Sleeper", "Jonas M.", "Shell Game", "Ash & Oak", "Crosswind",
        "Pontoon", "Second Breakfast"
    ];
}
