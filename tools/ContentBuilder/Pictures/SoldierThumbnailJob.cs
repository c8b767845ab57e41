/*
 * Finds the weapon that a person's file names, has SoldierPicture pose the two together, and
 * leaves rendering and writing to VehicleThumbnailJob.Write.
 */
namespace Vantrel.ContentBuilder;

/// <summary>The picture of a person on the cards of soldiers.</summary>
/// <param name="weapons">All files of weapons.</param>
public sealed class SoldierThumbnailJob(string file, IReadOnlyList<string> weapons) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"people/{_id}-thumbnail";
    public override int Version => 1;
    /// <summary>
    /// Which weapon the person carries is known only once the file is read in Build, so all weapons
    /// count as inputs.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [file, .. weapons];
    public override float TypicalSeconds => 5;

    public override void Build(JobOutput output)
    {
        PersonFile person = SourceFile.Read<PersonFile>(file);
        string weapon = weapons.FirstOrDefault(path => Path.GetFileNameWithoutExtension(path) == person.Weapon) ??
            throw new ContentException($"There is no weapon '{person.Weapon}'. Choose a file of content/weapons.");
        VehicleThumbnailJob.Write(output, _id, SoldierPicture.Of(person, SourceFile.Read<HandWeaponFile>(weapon)), SoldierPicture.Front);
    }
}
