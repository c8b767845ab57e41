namespace Vantrel.Server.Data.Migrations;

/// <summary>Migrates the battles of older servers to sums by player and vehicle, with the latest names of the vehicles.</summary>
internal static class BattleSums
{
    // || '' keeps the database from using an index: in its order, the battles of years would be read from all over the disk. Hits are capped,
    // since made-up ones may exceed their column, and the server would not start.
    public const string Sql = """
        INSERT INTO "VehicleTallies" ("UserId", "VehicleGuid", "VehicleName", "Battles", "Kills", "Damage", "BlockedDamage", "HitCount", "DurationMs")
        SELECT sums."Player", sums."Vehicle", COALESCE(latest."VehicleName", ''), sums."Battles", sums."Kills", sums."Damage", sums."Blocked", sums."Hits", sums."Time"
        FROM (SELECT "UserId" || '' AS "Player", "VehicleGuid" || '' AS "Vehicle", COUNT(*) AS "Battles", SUM("Kills") AS "Kills", SUM("Damage") AS "Damage",
                SUM("BlockedDamage") AS "Blocked", CASE WHEN SUM("HitCount") > 2147483647 THEN 2147483647 ELSE SUM("HitCount") END AS "Hits", SUM("DurationMs") AS "Time", MAX(CASE WHEN "VehicleName" <> '' THEN "Id" END) AS "Named"
            FROM "Battles" GROUP BY "UserId" || '', "VehicleGuid" || '') AS sums
        LEFT JOIN "Battles" AS latest ON latest."Id" = sums."Named"
        """;
}
