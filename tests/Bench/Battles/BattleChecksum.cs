using System.IO.Hashing;
using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

/// <summary>Checksum of a seeded battle's state. An optimisation must not change it.</summary>
internal static class BattleChecksum
{
    public static double Now()
    {
        var course = new List<float> { Rand.Game.Value() };
        foreach (Identity unit in Identity.GlobalTeamList)
        {
            Vector3 place = unit.baseInitSystem!.GetPosition();
            course.AddRange([place.X, place.Y, place.Z, unit.baseInitSystem.basePawn!.hp.Get()]);
        }

        return Crc32.HashToUInt32(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(course)));
    }
}
