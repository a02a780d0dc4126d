// Placeholder until the loop stands.
