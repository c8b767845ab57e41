namespace Vantrel.Engine;

/// <summary>The numbers are stored in files, so they must not change.</summary>
public enum ParticleForm
{
    /// <summary>A quad that faces the viewer.</summary>
    Billboard = 0,
    /// <summary>A quad that is stretched along the particle's velocity.</summary>
    Stretched = 1,
    /// <summary>A quad that lies flat.</summary>
    Horizontal = 2,
    /// <summary>A mesh, with a material for meshes.</summary>
    Mesh = 3
}

/// <summary>The numbers are stored in files, so they must not change.</summary>
public enum ParticleSorting
{
    /// <summary>New particles are drawn over old ones.</summary>
    NewestInFront = 0,
    NewestBehind = 1,
    ByDistance = 2
}

/// <summary>How particles are drawn.</summary>
public sealed class ParticleLook
{
    public Material? Material;
    public ParticleForm Form;

    /// <summary>Mesh that is drawn for each particle, with <see cref="ParticleForm.Mesh"/>.</summary>
    public Mesh? Mesh;

    /// <summary>Length of a stretched particle, as a fraction of its size, and the additional length for each metre per second.</summary>
    public float Length = 1;
    public float LengthPerSpeed;

    /// <summary>
    /// 0.5 places the lower edge on the particle's position instead of the centre. A lifted billboard fades out towards that position, and
    /// so cuts no line into the ground.
    /// </summary>
    public float Lift;
    public ParticleSorting Sorting;

    /// <summary>Moves the whole system nearer (negative) or further in the sorting order of transparent things, in metres.</summary>
    public float SortingOffset;

    /// <summary>Greatest height of a quad, as a fraction of the image's height.</summary>
    public float LargestInPicture = 1.5f;

    /// <summary>
    /// Smallest height of a billboard, as a fraction of the image's height: a light stays visible from further away than its size would
    /// allow.
    /// </summary>
    public float SmallestInPicture;

    /// <summary>The frames of the material's texture, if it has several.</summary>
    public ParticleSheet Sheet = new();
}

/// <summary>A texture that holds several frames in rows, the first one at the upper left.</summary>
public sealed class ParticleSheet
{
    public int Columns = 1;
    public int Rows = 1;

    /// <summary>Whether each particle keeps to one row, chosen at random.</summary>
    public bool TakesOneRow;

    /// <summary>The frame at each age: 0 is the first and 1 the last.</summary>
    [Stored] public EffectValue Frame = new((0, 0), (1, 1));

    /// <summary>Number of times the frames play in a particle's life.</summary>
    public float Cycles = 1;
}
