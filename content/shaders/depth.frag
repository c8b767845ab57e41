// For passes that only need the depth, such as shadows.
void main() { }
